/** The codes that a command is about: the ticked ones, or else the open one. The player reads beside it which they are. */

import { html, nothing, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { warnBeside } from "../../delivery/page/index.ts";
import { itemArt, rarityOf } from "../../item_cards/page/index.ts";
import { bl4SelectedEntries, catalogState } from "./catalog_state.ts";
import { type CatalogItem, itemOf } from "./known_items.ts";
import { bl4ValidSerialEntries } from "./select_codes.ts";

const { bl4DeliveryItems, bl4SendBtn } = elementGroup({ bl4DeliveryItems: "div", bl4SendBtn: "button" });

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

const warnOfCodes = warnBeside(bl4SendBtn);

/** Two of them have room; nothing below moves, however many there are. */
export function drawChosenCodes(): void {
  const items = chosenItems();
  bl4SendBtn.ariaDisabled = String(!items.length);
  warnOfCodes(items.map(({ serial, name }) => ({ code: serial.trim(), name })));
  const note = hiddenNote(items);
  const isAllShown = items.length <= (note ? 1 : 2);
  const shown = items.slice(0, isAllShown ? 2 : 1);
  const others = items.length - shown.length;
  render(
    [
      ...shown.map(line),
      (others || note) &&
        html`<p class="small">
          ${others ? html`<span class="quiet">${`and ${grouped(others)} more`}</span>` : nothing}
          ${note && html`<span class="warning">${note}</span>`}
        </p>`,
    ],
    bl4DeliveryItems,
  );
}

const line = (item: CatalogItem) =>
  html`<div data-rarity=${rarityOf(item)} data-i18n-skip>
    ${itemArt(item)}<span class="cut">${item.name}</span><span class="quiet">${item.item_level}</span>
  </div>`;
