/** What the filters offer, and what the player has chosen in them. */

import { html, render } from "lit-html";
import { type ListRow, setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import type { CatalogFilters } from "../shared/code_catalog.ts";
import {
  QEB_DLC_SEARCH_OPTIONS,
  QEB_SEARCH_MANUFACTURERS,
  QEB_SEARCH_RARITIES,
  QEB_SEARCH_TYPE_OPTIONS,
} from "../shared/site_words.ts";
import type { CatalogFilter, Wanted } from "./find_codes.ts";
import { VERDICT_LABELS } from "./known_items.ts";

const els = elementGroup({
  bl4SourceFilter: "select",
  bl4CreatorFilter: "select",
  bl4TypeFilter: "select",
  bl4RarityFilter: "select",
  bl4ManufacturerFilter: "select",
  bl4DlcFilter: "select",
  bl4LevelFilter: "select",
  bl4BrevaneFilter: "select",
  bl4Chosen: "span",
});

const selects: Readonly<Record<CatalogFilter, HTMLSelectElement>> = {
  source: els.bl4SourceFilter,
  creator: els.bl4CreatorFilter,
  type: els.bl4TypeFilter,
  rarity: els.bl4RarityFilter,
  manufacturer: els.bl4ManufacturerFilter,
  dlc: els.bl4DlcFilter,
  level: els.bl4LevelFilter,
  brevane: els.bl4BrevaneFilter,
};

/** A choice stays for as long as it is offered. */
function offer(filter: CatalogFilter, rows: readonly (string | ListRow)[], all = "All"): void {
  setRows(selects[filter], [
    { value: "", text: all },
    ...rows.map((row) => (typeof row === "string" ? { value: row, text: row } : row)),
  ]);
}

/** What the code site sorts by is the same whatever the lists hold. */
export function offerFixedChoices(): void {
  offer("type", QEB_SEARCH_TYPE_OPTIONS);
  offer("rarity", QEB_SEARCH_RARITIES);
  offer("manufacturer", QEB_SEARCH_MANUFACTURERS);
  offer(
    "dlc",
    QEB_DLC_SEARCH_OPTIONS.map(({ value, label }) => ({ value, text: label })),
  );
  offer("brevane", VERDICT_LABELS);
  offerFoundChoices({ sources: [], creators: [], levels: [] });
}

/** With each catalog. Whose codes they are stays chosen, for as long as it is offered; the rest begins anew. */
export function offerFoundChoices({
  sources,
  creators,
  levels,
}: Pick<CatalogFilters, "sources" | "creators" | "levels">): void {
  const { source, creator, ...others } = selects;
  // The player may be choosing in one of them.
  for (const select of Object.values(others)) if (select !== document.activeElement) select.value = "";
  offer("source", sources);
  offer("creator", creators, "All creators");
  offer("level", levels);
}

export const readChoices = (): Wanted["choices"] =>
  Object.fromEntries(Object.entries(selects).map(([filter, { value }]) => [filter, value]));

/** Also while the filters are folded away. */
export function drawChoices(): void {
  const chosen = Object.values(selects).filter(({ value }) => value);
  render(
    chosen.map(({ selectedOptions: [option], dataset }) => {
      const isData = dataset.i18nSkipOptions !== undefined;
      return html`<span ?data-i18n-skip=${isData}>${option && originalText(option)}</span>`;
    }),
    els.bl4Chosen,
  );
}
