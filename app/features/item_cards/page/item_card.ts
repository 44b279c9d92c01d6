/** How an item looks wherever the page shows one. */

import { html, render } from "lit-html";
import { numberOf, textOf } from "../../../shared/loose_values.ts";

/** What is read here of items, wherever they come from. */
export interface CardEntry {
  display_name?: string;
  summary?: string;
  label?: string;
  level?: number;
  item_type?: string;
  category?: string;
  rarity?: string;
  manufacturer?: string;
  element?: string;
  damage_type?: string;
  character_class?: string;
}

export const invDisplayName = ({ display_name, summary, label }: CardEntry): string =>
  textOf(display_name, summary, label) || "Item";

export function fillBl4ItemCard(host: HTMLElement, entry: CardEntry): HTMLElement {
  const { rarity, manufacturer, item_type, character_class, category, damage_type, element } = entry;
  const kind = textOf(item_type, character_class, category);
  const level = numberOf(entry.level);
  host.classList.add("bl4-item-card");
  host.dataset.rarity = textOf(rarity).toLowerCase() || "unknown";
  render(
    html`
      <strong>${invDisplayName(entry)}</strong>
      <span>${[textOf(manufacturer), kind].filter(Boolean).join(" ")}</span>
      <span>${[level === undefined ? "" : `Lvl ${level}`, textOf(damage_type, element)].filter(Boolean).join(" · ")}</span>
    `,
    host,
  );
  return host;
}

export const createBl4ItemCard = (entry: CardEntry): HTMLElement =>
  fillBl4ItemCard(document.createElement("div"), entry);
