/** The codes that a command is about: the ticked ones, or else the open one. The player reads beside it which they are. */

import { html, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bl4SelectedEntries, catalogState } from "./catalog_state.ts";
import { type CatalogItem, itemOf } from "./known_items.ts";
import { bl4ValidSerialEntries } from "./select_codes.ts";

const { bl4DeliveryItems } = elementGroup({ bl4DeliveryItems: "span" });

export const chosenItems = (): readonly CatalogItem[] =>
  bl4ValidSerialEntries(bl4SelectedEntries()).map(itemOf);

export const serialText = (items: readonly CatalogItem[]): string =>
  items.map(({ serial }) => serial.trim()).join("\n");

/** Some rolls of an item share its name. */
export function nameOf(item: CatalogItem): string {
  const name = item.name || "selected BL4 code";
  const namesakes = catalogState.bl4Entries.filter((entry) => itemOf(entry).name === item.name);
  return item.item_level && namesakes.length > 1 ? `${name} (Level ${item.item_level})` : name;
}

export const countOf = (items: readonly CatalogItem[]): string =>
  `${grouped(items.length)} selected BL4 codes`;

/** The list may show others. */
export function hiddenNote(items: readonly CatalogItem[]): string {
  const ids = new Set(items.map(({ id }) => id));
  const hidden = items.length - catalogState.bl4FilteredEntries.filter(({ id }) => ids.has(id)).length;
  if (!hidden) return "";
  if (items.length === 1) return "It is hidden by the filters";
  return hidden === 1
    ? "1 of them is hidden by the filters"
    : `${grouped(hidden)} of them are hidden by the filters`;
}

export function drawChosenCodes(): void {
  const items = chosenItems();
  const [first, ...others] = items;
  const note = hiddenNote(items);
  render(
    first && [
      others.length
        ? html`<span>${countOf(items)}</span>`
        : html`<span data-i18n-skip>${nameOf(first)}</span>`,
      note && html`<span class="warning">${note}</span>`,
    ],
    bl4DeliveryItems,
  );
}
