/** What the game calls the items whose cards it has built. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { CardHost, CardName } from "./card_loader.ts";

const names = new Map<string, CardName>();

/** By the items' codes, for as long as the page is open. */
export const savedCardNames: ReadonlyMap<string, CardName> = names;

/** A saved item goes by the name on its card, once that is known, and until then by the one that it was saved with. */
export function bindSavedCardTitle(card: CardHost, title: HTMLElement, item: unknown, prefix = ""): void {
  const { serial, name } = recordOf(item);
  const code = textOf(serial);
  const label = textOf(name) || "Untitled Serial";
  const paint = () => {
    const known = names.get(code);
    title.textContent = prefix + (known?.name ?? label);
    title.title = `${known ? `${known.source} name\n` : ""}Saved label: ${label}`;
  };
  card.addEventListener("zorv-card-name", ({ detail }) => {
    const told = detail.name.trim();
    if (!card.isConnected || detail.serial !== code || !told) return;
    names.set(code, { ...detail, name: told });
    paint();
  });
  paint();
}
