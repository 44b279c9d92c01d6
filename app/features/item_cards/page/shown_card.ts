/** One showing of an item in a host: its picture, what stands below it, and the button for the other layout. */

import { whileDisabled } from "../../../page/controls/buttons.ts";
import { textElement } from "../../../page/controls/lines.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { NativePreviewRecord } from "../shared/card_pictures.ts";
import { type GameCard, gameCard, loadCard } from "./game_card.ts";

export interface ShownCard {
  host: HTMLElement;
  serial: string;
  item: Readonly<Record<string, unknown>>;
  /** Says how it goes, and then what the picture is. */
  caption: HTMLElement;
  /** The host is on the page, and shows nothing else by now. */
  isFresh(): boolean;
}

/** Nobody waits for the end of a job whose host has gone, or shows something else. */
export async function whileFresh<Answer>(card: ShownCard, wait: Promise<Answer>): Promise<Answer> {
  const answer = await wait;
  if (!card.isFresh()) throw new Error("This card is no longer wanted.");
  return answer;
}

export const nameOf = ({ item }: ShownCard, known: unknown): string =>
  textOf(known, item.name) || "Item card";

/** In place of the picture that is there. */
export function place(card: ShownCard, picture: HTMLImageElement): void {
  card.host.querySelector(":scope > img")?.remove();
  card.caption.before(picture);
}

export function tellCaption({ caption }: ShownCard, shown: GameCard): void {
  caption.textContent = captionOf(shown);
  if (shown.image.layout === "expanded") caption.append(" ", textElement("span", "· expanded layout"));
}

export function captionOf({ offline, image }: Pick<NativePreviewRecord, "offline" | "image">): string {
  if (offline) return "Cached game card · previous session";
  return image?.warnings.length ? "Game card · some artwork unavailable" : "Game card · standalone stats";
}

export const OTHER_LAYOUT =
  "Switch layout without changing the item. Compact text may overflow for heavily modded items.";

/** A button on a card. The card itself may be something to click, and its page may have shortcuts. */
export function cardButton(text: string, press: () => unknown): HTMLButtonElement {
  const button = document.createElement("button");
  // In a form, such as that of a submission, it would send it.
  button.type = "button";
  button.className = "plain";
  button.textContent = text;
  button.addEventListener("keydown", (event) => event.stopPropagation());
  button.addEventListener("click", (event) => {
    event.stopPropagation();
    press();
  });
  return button;
}

const BUTTONS = { expanded: "Compact layout", compact: "Expanded layout" };

/** An item may have more to say than the game's card holds. Then it is drawn longer, or else as the game has it. */
export function addLayoutButton(card: ShownCard, first: GameCard, expanded: HTMLImageElement): void {
  const pictures: Partial<Record<keyof typeof BUTTONS, HTMLImageElement>> = { expanded };
  let shown = first;
  let layout: keyof typeof BUTTONS = "expanded";

  const load = (loaded: GameCard) => whileFresh(card, loadCard(loaded, nameOf(card, loaded.widget.Name)));

  async function loadCompact(): Promise<HTMLImageElement> {
    const { serial, session } = shown;
    const otherwise = "Compact layout unavailable";
    const compact = await whileFresh(card, gameCard(serial, "compact", otherwise));
    if (compact.serial === serial && compact.session === session) return load(compact);
    // The game has been started anew, and this is another card: it has to be there in its first layout to be switched.
    shown = await whileFresh(card, gameCard(serial, "auto", otherwise));
    pictures.expanded = await load(shown);
    place(card, pictures.expanded);
    throw new Error("Card session changed. Reopen the card to switch layouts.");
  }

  async function change(): Promise<void> {
    const next = layout === "expanded" ? "compact" : "expanded";
    pictures[next] ??= await loadCompact();
    place(card, pictures[next]);
    layout = next;
    button.textContent = BUTTONS[layout];
    tellCaption(card, { ...shown, image: { ...shown.image, layout } });
  }

  const button = cardButton(BUTTONS[layout], () =>
    whileDisabled([button], change).catch((error) => {
      card.caption.textContent = messageOf(error);
    }),
  );
  button.classList.add("item-card-layout-button");
  button.title = OTHER_LAYOUT;
  card.host.append(button);
}
