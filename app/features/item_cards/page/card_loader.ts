/** Puts the best picture that there is of an item's card into an element. */

import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

/** Told on the host, once the game has named the item. */
export interface CardName {
  serial: string;
  name: string;
  source: "Game card";
}

export interface CardHost extends HTMLElement {
  /** Ends with the loading, however that went. */
  cardRequest?: Promise<void>;
}

declare global {
  interface HTMLElementEventMap {
    "zorv-card-name": CustomEvent<CardName>;
  }
}

/** The item may be any record; its `serial` counts. What the host held before goes. */
export function showItemCard(host: CardHost, item: unknown): CardHost {
  const marker = document.createElement("span");
  marker.textContent = "Loading item card…";
  host.replaceChildren(marker);
  host.classList.remove("hidden", "native-game-card");
  host.classList.add("bl4-item-card");
  host.cardRequest = load(host, item, marker).catch((error) => {
    marker.textContent = messageOf(error);
  });
  return host;
}

async function load(host: CardHost, item: unknown, marker: HTMLElement): Promise<void> {
  const { serial, name } = recordOf(item);
  const reply = await zorv.nativeItemPreview(textOf(serial));
  if (!host.contains(marker)) return;
  if (!reply.ok) throw new Error(reply.message);
  if (!reply.image) throw new Error("Open a supported BL4 game session to generate this card.");
  const picture = new Image();
  picture.alt = textOf(reply.widget.Name, name) || "Item card";
  picture.src = `data:image/png;base64,${reply.image.base64}`;
  marker.before(picture);
}
