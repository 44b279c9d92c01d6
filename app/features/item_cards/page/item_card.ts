/** How an item looks wherever the page shows one. */

import { html, render } from "lit-html";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";

/** Any record may be an item; whatever it lacks is not shown. */
export function invDisplayName(entry: unknown): string {
  const { display_name, summary, label } = recordOf(entry);
  return textOf(display_name, summary, label) || "Item";
}

const joined = (parts: readonly string[], by: string): string => parts.filter(Boolean).join(by);

export function fillBl4ItemCard(host: HTMLElement, entry: unknown): HTMLElement {
  const item = recordOf(entry);
  const kind = textOf(item.item_type, item.character_class, item.category);
  const level = numberOf(item.level);
  host.classList.add("bl4-item-card");
  host.dataset.i18nSkip = "";
  host.dataset.rarity = textOf(item.rarity).toLowerCase() || "unknown";
  render(
    html`
      <strong>${invDisplayName(entry)}</strong>
      <span>${joined([textOf(item.manufacturer), kind], " ")}</span>
      <span>${joined([level === undefined ? "" : `Lvl ${level}`, textOf(item.damage_type, item.element)], " · ")}</span>
    `,
    host,
  );
  return host;
}

export const createBl4ItemCard = (entry: unknown): HTMLElement =>
  fillBl4ItemCard(document.createElement("div"), entry);
