/** Draws the inventory from what is held. */

import { html, nothing, render } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { markChosen } from "../../../page/controls/buttons.ts";
import { grouped, setKind, setLine, setTexts, textElement } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { targetNameFromValue } from "../../../shared/player_value.ts";
import { readCopies } from "../../delivery/page/index.ts";
import {
  createBl4ItemCard,
  invDisplayName,
  itemArt,
  itemLines,
  linesIn,
  linesOf,
  rarityOf,
} from "../../item_cards/page/index.ts";
import { labelOfTarget, partyState, tellFirst, tellWhom } from "../../party/page/index.ts";
import type { InventoryEntry } from "../shared/inventory.ts";
import { hasCode, heldItems, invEntryKey, inventoryState, invSelectedEntries } from "./held_items.ts";
import { filterItems, sortItems, typeOf } from "./item_order.ts";

const PAGE_SIZE = 72;
const MOST_PERKS = 2;

const SLOTS = [
  "Weapon 1",
  "Weapon 2",
  "Weapon 3",
  "Weapon 4",
  "Shield",
  "Ordnance",
  "Repkit",
  "Enhancement",
  "Class Mod",
];

export const inventoryEls = elementGroup({
  invTargetSelect: "select",
  invStatus: "p",
  invReading: "p",
  invRefreshBtn: "button",
  invCopyAllBtn: "button",
  invEquippedGrid: "div",
  invSort: "select",
  invSortDirBtn: "button",
  invFilters: "details",
  invFilterCount: "summary",
  invSearch: "input",
  invRarityFilter: "select",
  invDamageFilter: "select",
  invTypeFilter: "select",
  invManufacturerFilter: "select",
  invBackpackCount: "span",
  invMultiSelectToggle: "input",
  invSelectedCount: "span",
  invPages: "nav",
  invPrevPageBtn: "button",
  invNextPageBtn: "button",
  invPageLabel: "span",
  invBackpackIdle: "p",
  invBackpackGrid: "div",
  invDetail: "section",
  invDetailArt: "div",
  invDetailTitle: "h2",
  invDetailMeta: "p",
  invDetailStatus: "p",
  invGiveTargetSelect: "select",
  invSerialCopies: "input",
  invWhom: "p",
  invGiveSerialBtn: "button",
  invDetailSerial: "input",
});

const els = inventoryEls;

export const NOTHING_TO_GIVE = "Select an item with a valid @U serial first.";

export const playerNamed = (value: string): string => labelOfTarget(value, partyState);

export const buttonOf = (entry: InventoryEntry): HTMLElement | null =>
  document.querySelector(`[data-inv-item="${CSS.escape(invEntryKey(entry))}"] > button`);

/** After new items: what there is to filter by. */
export function drawFilterChoices(): void {
  const choices: [HTMLSelectElement, (entry: InventoryEntry) => string][] = [
    [els.invRarityFilter, ({ rarity }) => textOf(rarity)],
    [els.invDamageFilter, ({ damage_type }) => textOf(damage_type)],
    [els.invTypeFilter, typeOf],
    [els.invManufacturerFilter, ({ manufacturer }) => textOf(manufacturer)],
  ];
  for (const [select, read] of choices) {
    const values = [...new Set(heldItems().map(read))].filter(Boolean).sort((a, b) => a.localeCompare(b));
    setRows(select, [{ value: "", text: "All" }, ...values.map((value) => ({ value, text: value }))]);
  }
}

/** After anything that changes which items are shown, or their order. */
export function drawItems(): void {
  const { invBackpack, invSort, invSortDir, invCategory } = inventoryState;
  const passing = filterItems(invBackpack, {
    search: els.invSearch.value,
    category: invCategory,
    rarity: els.invRarityFilter.value,
    damageType: els.invDamageFilter.value,
    type: els.invTypeFilter.value,
    manufacturer: els.invManufacturerFilter.value,
  });
  inventoryState.invFiltered = sortItems(passing, invSort, invSortDir === "desc");
  drawPage();
}

const lastPage = (): number => Math.max(Math.ceil(inventoryState.invFiltered.length / PAGE_SIZE) - 1, 0);

export function drawPage(): void {
  const { invFiltered, invBackpack, invEquipped, invTruncated, invSort, invSortDir, invCategory } =
    inventoryState;
  const page = Math.min(inventoryState.invPage, lastPage());
  inventoryState.invPage = page;
  const shown = invFiltered.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE);

  render(heldItems().length ? equippedTiles(invEquipped) : nothing, els.invEquippedGrid);
  render(
    repeat(shown, invEntryKey, (entry) => tile(entry)),
    els.invBackpackGrid,
  );
  setLine(
    els.invBackpackIdle,
    invBackpack.length ? "No items match the current filters." : "No backpack items loaded yet.",
  );

  const isDescending = invSortDir === "desc";
  els.invSortDirBtn.textContent = isDescending ? "↓" : "↑";
  els.invSortDirBtn.title = isDescending
    ? "Sort direction: high → low (click for low → high)"
    : "Sort direction: low → high (click for high → low)";
  els.invSortDirBtn.ariaLabel = els.invSortDirBtn.title;
  els.invSort.value = invSort;
  markChosen("data-inv-category", invCategory);
  setLine(els.invFilterCount, `Filter: ${grouped(invFiltered.length)}`);
  const counts = `${grouped(invFiltered.length)} shown / ${grouped(invBackpack.length)} backpack · ${grouped(invEquipped.length)} equipped`;
  setLine(els.invBackpackCount, invTruncated ? `${counts} (capped)` : counts);
  setLine(els.invPageLabel, `Page ${page + 1} / ${lastPage() + 1}`);
  els.invPages.hidden = lastPage() === 0;
  els.invPrevPageBtn.disabled = page === 0;
  els.invNextPageBtn.disabled = page === lastPage();
  drawSelection();
}

/** Each slot has its place, also an empty one; what is worn elsewhere follows. */
function equippedTiles(equipped: readonly InventoryEntry[]) {
  const bySlot = new Map(equipped.map((entry) => [numberOf(entry.slot), entry]));
  const others = equipped.filter(({ slot }) => !SLOTS[numberOf(slot) ?? -1]);
  return [
    ...SLOTS.map((label, slot) => {
      const entry = bySlot.get(slot);
      return entry ? tile(entry, label) : emptySlot(label);
    }),
    ...others.map((entry) => tile(entry, textOf(entry.label) || "Equipped")),
  ];
}

const emptySlot = (label: string) =>
  html`<div class="item tile empty"><div class="item-lines">${itemLines({ name: label, kind: "Empty" })}</div></div>`;

/** A card stays as it is for as long as its item does: to draw it may take a while. */
const tile = (entry: InventoryEntry, slot = "") =>
  html`<div class="item ${slot && "tile"}" data-inv-item=${invEntryKey(entry)} data-rarity=${rarityOf(entry)}>
    ${slot && html`<span class="inv-slot" data-i18n-skip>${slot}</span>`}
    ${artOf(entry)}
    <button>${itemLines(linesOf(entry))}</button>
  </div>`;

const artOf = (entry: InventoryEntry) => guard([entry], () => itemArt(entry, createBl4ItemCard(entry)));

let isPreviewed = false;

/** A tour shows what one can do with an item, also where none is chosen. */
export function previewDetail(isShown: boolean): void {
  isPreviewed = isShown;
  drawSelection();
}

function drawPreview(): void {
  delete els.invDetail.dataset.rarity;
  render(nothing, els.invDetailArt);
  for (const line of [els.invDetailTitle, els.invDetailMeta]) line.removeAttribute("data-i18n-skip");
  els.invDetailTitle.textContent = "Selected item detail";
  els.invDetailMeta.textContent =
    "Opens when you click an equipped or backpack item. Tour preview shown so the controls are visible.";
  els.invDetailSerial.value = "";
  drawWhom();
}

/** After each click on an item; no card is drawn anew. */
export function drawSelection(): void {
  const { invSelectedKeys, invSelectedEntry: entry } = inventoryState;
  const count = invSelectedKeys.size;
  for (const button of document.querySelectorAll<HTMLElement>("[data-inv-item] > button")) {
    button.ariaPressed = String(invSelectedKeys.has(button.parentElement?.dataset.invItem ?? ""));
  }
  setLine(els.invSelectedCount, `${grouped(count)} selected`);
  setLine(els.invCopyAllBtn, count ? "Copy Selected Serials" : "Copy Visible Serials");

  els.invDetail.hidden = !entry && !isPreviewed;
  drawReading();
  if (!entry) {
    if (isPreviewed) drawPreview();
    return;
  }
  const name = invDisplayName(entry);
  els.invDetail.dataset.rarity = rarityOf(entry);
  render(artOf(entry), els.invDetailArt);
  drawWhom();
  els.invDetailTitle.toggleAttribute("data-i18n-skip", count <= 1);
  els.invDetailTitle.textContent = count > 1 ? `${grouped(count)} items selected` : name;
  els.invDetailMeta.toggleAttribute("data-i18n-skip", count <= 1);
  els.invDetailMeta.textContent =
    count > 1 ? `Send uses every selected @U serial. Preview: ${name}` : invEntryMetaLine(entry);
  els.invDetailSerial.value = textOf(entry.serial);
}

function invEntryMetaLine(entry: InventoryEntry): string {
  const { label, category, manufacturer, rarity, damage_type, element } = entry;
  const { red_text, perk_lines, description_lines } = entry;
  const level = numberOf(entry.level) ?? -1;
  const facts = [label, category, typeOf(entry), manufacturer, rarity, textOf(damage_type, element)];
  return [
    ...facts.map((fact) => textOf(fact)),
    level >= 0 ? `L${level}` : "",
    ...linesIn(red_text, perk_lines, description_lines).slice(0, MOST_PERKS),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** Who would get what, right above the button that sends it. */
export function drawWhom() {
  const [item, ...others] = invSelectedEntries().filter(hasCode);
  els.invGiveSerialBtn.ariaDisabled = String(!item);
  if (!item) return tellFirst(els.invWhom, NOTHING_TO_GIVE);
  const copies = readCopies(els.invSerialCopies);
  const count = (others.length + 1) * copies;
  const name = invDisplayName(item);
  const one = copies > 1 ? `${copies} copies of ${name} go to` : `${name} goes to`;
  const words = others.length ? `${grouped(count)} items go to` : one;
  tellWhom(els.invWhom, words, "selected", els.invGiveTargetSelect);
}

/** Where the player looks: beside the item that he has chosen, or else at the top of the page. */
export const statusLine = (): HTMLElement =>
  inventoryState.invSelectedEntry ? els.invDetailStatus : els.invStatus;

/**
 * Somebody else has been chosen since the items were read. Where nobody was then, the game has said whose they are, in
 * words of its own around his name.
 */
function areOfAnother(target: string): boolean {
  const { invTarget, invReading } = inventoryState;
  if (!target) return false;
  if (invTarget) return playerNamed(target) !== playerNamed(invTarget);
  return invReading !== "" && !invReading.includes(targetNameFromValue(target));
}

const OF_ANOTHER = "These are not the items of the chosen player. Press Refresh Inventory to see them.";

/** Whose inventory is shown, or would be read. */
export function drawReading(): void {
  const { invReading, inventorySavedAt, invRefreshInFlight, invSelectedEntry } = inventoryState;
  // It says whose items are on their way, whoever is chosen meanwhile.
  if (invRefreshInFlight) return;
  const target = els.invTargetSelect.value;
  const savedAt = new Date(inventorySavedAt).toLocaleString();
  const isOfAnother = areOfAnother(target);
  // The one thing to do next, until there is an item to send.
  const isDue = isOfAnother || !invReading || (inventorySavedAt && target);
  els.invRefreshBtn.className = !invSelectedEntry && isDue ? "primary" : "plain";
  for (const grid of [els.invEquippedGrid, els.invBackpackGrid]) {
    grid.toggleAttribute("data-of-another", isOfAnother);
  }
  if (isOfAnother) setTexts(els.invReading, [`${invReading} —`, OF_ANOTHER], "warning");
  else if (inventorySavedAt) setLine(els.invReading, `Saved inventory — ${invReading} — ${savedAt}`);
  else if (invReading) {
    // A player may be called like a button.
    setKind(els.invReading, "");
    els.invReading.replaceChildren(textElement("span", invReading, true));
  } else
    setLine(els.invReading, target ? `Reading: ${playerNamed(target)} (press Refresh)` : "Reading: none");
}
