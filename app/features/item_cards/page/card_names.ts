/** What the game calls the items whose cards it has built. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isPlaceholderName } from "../../saved_items/shared/index.ts";
import type { CardHost, CardName } from "./card_loader.ts";

const names = new Map<string, CardName>();

/** By the items' codes, for as long as the page is open. */
export const savedCardNames: ReadonlyMap<string, CardName> = names;

/** A saved item goes by the name that its player has given it, and without one by that on its card, once it is known. */
export function bindSavedCardTitle(card: CardHost, title: HTMLElement, item: unknown): void {
  const { serial, name } = recordOf(item);
  const code = textOf(serial);
  const label = textOf(name) || "Untitled Serial";
  const paint = () => {
    const known = names.get(code)?.name ?? label;
    title.textContent = isPlaceholderName(label) ? known : label;
    title.title = [...new Set([title.textContent, known])].join("\n");
  };
  card.addEventListener("zorv-card-name", ({ detail }) => {
    const told = detail.name.trim();
    if (!card.isConnected || detail.serial !== code || !told) return;
    names.set(code, { ...detail, name: told });
    paint();
  });
  paint();
}
