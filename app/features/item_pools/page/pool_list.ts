import { getValue } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import { loadResourceJson } from "../../data_catalogs/page/index.ts";
import { itempoolList, poolState, selectedItemPoolNames } from "./chosen_pools.ts";
import { filterItemPools, itemPoolCategories, itemPoolLabel } from "./pool_rules.ts";

const { itempoolSearch, itempoolCategory, itempoolSummary } = elementGroup({
  itempoolSearch: "input",
  itempoolCategory: "select",
  itempoolSummary: "p",
});

/** Never fails: what went wrong stands where the list would be. */
export async function loadItemPools(): Promise<void> {
  try {
    poolState.itemPools = recordsOf(await loadResourceJson("item_pools.json"));
  } catch (error) {
    return setLine(itempoolSummary, `Item pools failed to load: ${messageOf(error)}`, "bad");
  }
  const categories = itemPoolCategories(poolState.itemPools);
  setRows(
    itempoolCategory,
    categories.map((category) => ({ value: category, text: category })),
  );
  renderItemPools();
}

function renderItemPools(): void {
  const found = filterItemPools(poolState.itemPools, getValue(itempoolCategory), getValue(itempoolSearch));
  const rows = found.map((pool) => {
    const value = textOf(pool.itempool);
    return { value, text: `${itemPoolLabel(pool)} | ${value}` };
  });
  setRows(itempoolList, rows);
  // Whoever has typed what he looks for can spawn it at once.
  if (itempoolList.selectedIndex < 0 && rows.length) {
    itempoolList.selectedIndex = 0;
    itempoolList.scrollTop = 0;
  }
  updateItemPoolSummary();
}

function updateItemPoolSummary(): void {
  const { length: shown } = itempoolList;
  const names = selectedItemPoolNames();
  const selection = names.length > 1 ? `${names.length} selected` : (names[0] ?? "none");
  const text = `${shown} shown / ${poolState.itemPools.length} saved | selected: ${selection}`;
  setLine(itempoolSummary, text, shown ? "ok" : "warning");
}

export function wirePoolList(): void {
  itempoolSearch.addEventListener("input", renderItemPools);
  itempoolCategory.addEventListener("change", renderItemPools);
  itempoolList.addEventListener("change", updateItemPoolSummary);
}
