/** Draws the codes of one page as cards, and says how many there are. */

import { html, nothing, render } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { markChosen } from "../../../page/controls/buttons.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import {
  headlinesOf,
  itemArt,
  itemLines,
  kindWithElement,
  rarityOf,
  savedItemCard,
} from "../../item_cards/page/index.ts";
import type { CatalogPage } from "../shared/catalog_pages.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { activeBl4Entry, catalogState, shownPage } from "./catalog_state.ts";
import { type CatalogItem, itemOf, verdictOf } from "./known_items.ts";
import { learnItems } from "./learn_items.ts";
import { isLoading } from "./load_catalog.ts";

const els = elementGroup({
  bl4LegitCount: "span",
  bl4ModdedCount: "span",
  bl4Count: "p",
  bl4Cards: "div",
  bl4CardSummary: "p",
  bl4ImageHint: "p",
  bl4Pagination: "nav",
  bl4PageLabel: "p",
  bl4PrevPageBtn: "button",
  bl4NextPageBtn: "button",
});

export const { bl4Cards } = els;

/** After each change; what has not changed is left alone. */
export function drawList(): void {
  const { bl4Entries, bl4FilteredEntries, bl4SelectedIds } = catalogState;
  const page = shownPage();
  const { size } = bl4SelectedIds;
  const codes = size === 1 ? "1 code" : `${grouped(size)} codes`;
  const matches = `${grouped(bl4FilteredEntries.length)} match filters`;
  setLine(
    els.bl4Count,
    `List: ${codes} · ${matches} (${grouped(bl4Entries.length)} merged)`,
    bl4FilteredEntries.length ? "" : "warning",
  );
  drawSections();
  render(page.total ? cardsOf(page.pageItems) : noteOnEmptyList(), bl4Cards);
  drawPages(page);
  setLine(els.bl4CardSummary, headOf(page));
  setLine(els.bl4ImageHint, imageHint(page.pageItems));
  void learnItems(page.pageItems);
}

function headOf({ page, totalPages, total }: CatalogPage<unknown>): string {
  if (total) return `Top items by votes — page ${page} of ${totalPages} (${grouped(total)} total).`;
  return catalogState.bl4Entries.length ? "No visible cards." : "";
}

function drawSections(): void {
  const { bl4SectionCounts, bl4Wanted } = catalogState;
  setLine(els.bl4LegitCount, grouped(bl4SectionCounts.legit));
  setLine(els.bl4ModdedCount, grouped(bl4SectionCounts.modded));
  markChosen("data-listing-section", bl4Wanted.section);
}

function drawPages({ start, pageItems, total, page, totalPages }: CatalogPage<unknown>): void {
  const shown = `${grouped(start + 1)}–${grouped(start + pageItems.length)} of ${grouped(total)}`;
  els.bl4Pagination.hidden = totalPages === 1;
  setLine(els.bl4PageLabel, `Showing ${shown} (sorted by votes) · Page ${page} / ${totalPages}`);
  els.bl4PrevPageBtn.disabled = page === 1;
  els.bl4NextPageBtn.disabled = page === totalPages;
}

export function showFromTop(): void {
  bl4Cards.scrollTop = 0;
}

function noteOnEmptyList() {
  if (catalogState.bl4Entries.length) {
    return html`<p>No BL4 codes match the current filters. Use Search or loosen a dropdown filter.</p>`;
  }
  return isLoading()
    ? html`<p>Loading saved BL4 catalogs...</p>`
    : html`<p>No BL4 catalog is loaded.</p><button data-load-catalog>Load Catalog</button>`;
}

function cardsOf(entries: readonly CodeCatalogEntry[]) {
  const { bl4SelectedIds } = catalogState;
  const activeId = activeBl4Entry()?.id;
  return repeat(
    entries,
    ({ id }) => id,
    (entry) => card(itemOf(entry), bl4SelectedIds.has(entry.id), entry.id === activeId),
  );
}

/** Its picture stays as it is while it is ticked, opened, or better known. */
function card(item: CatalogItem, isTicked: boolean, isActive: boolean) {
  const { label, kind } = verdictOf(item);
  const [perk = ""] = (item.perk_lines ?? []).filter((line) => line.trim());
  const origins = [item.listing, item.creator].filter((text) => text && text !== label);
  return html`<div class="bl4-code-card item tile" data-code=${item.id} data-rarity=${rarityOf(item)}>
    ${guard([item.serial, item.rarity, item.type, catalogState.bl4CatalogLoads], () => itemArt(item, savedItemCard(item)))}
    ${item.item_level ? html`<i data-i18n-skip>LVL ${item.item_level}</i>` : nothing}
    <label title="Select for bulk actions"><input type="checkbox" data-i18n-skip aria-label=${item.name} .checked=${isTicked}></label>
    <button aria-current=${isActive}>
      ${itemLines({ name: item.name || "Unnamed Code", kind: kindOf(item), figure: headlineOf(item) })}
    </button>
    ${perk && html`<p class="catalog-perk" data-i18n-skip><span class="cut">${perk}</span></p>`}
    <p><span class=${kind}>${label}</span><span data-i18n-skip>${item.rarity}</span>${origins.map((text) => html`<span class="cut" title=${text} data-i18n-skip>${text}</span>`)}</p>
  </div>`;
}

/** Some lists file a class mod under its class. */
function kindOf(item: CatalogItem): string {
  const { character_class, type } = item;
  return kindWithElement({
    ...item,
    item_type: type,
    character_class: character_class === type ? "" : character_class,
  });
}

function headlineOf(item: CatalogItem) {
  const [headline] = headlinesOf({ ...item });
  return headline && html`${headline.value} <small>${headline.label}</small>`;
}

const isFromQeb = ({ sources }: CodeCatalogEntry): boolean =>
  sources.some((source) => source.toLowerCase() === "qeb");

const hasImage = ({ image_url }: CodeCatalogEntry): boolean => image_url !== "";

/** Why cards may have no pictures from the web. */
function imageHint(entries: readonly CodeCatalogEntry[]): string {
  const images = entries.filter(hasImage).length;
  const qeb = entries.filter(isFromQeb);
  const qebImages = qeb.filter(hasImage).length;
  if (qeb.length && !qebImages) {
    return "QEB image metadata is not in this local cache yet. Click Refresh QEB once to load website images.";
  }
  if (qebImages < qeb.length) {
    return `${qebImages}/${qeb.length} QEB rows include images; local, Lootlemon, and custom rows may not.`;
  }
  if (!images) return entries.length ? "No image URLs are available for these local rows." : "";
  return `${images}/${entries.length} visible rows include image URLs.`;
}
