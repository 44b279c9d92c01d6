import { html, nothing, render } from "lit-html";
import { getValue } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import { loadResourceJson } from "../../data_catalogs/page/index.ts";
import { itemArt } from "../../item_cards/page/index.ts";
import { nearWhom } from "../../party/page/index.ts";
import {
  itemPoolDisplayName,
  itempoolCount,
  itempoolList,
  poolState,
  selectedItemPoolNames,
} from "./chosen_pools.ts";
import { filterItemPools, itemPoolCategories, itemPoolLabel, rarityOfPool } from "./pool_rules.ts";

const {
  itempoolSearch,
  itempoolCategory,
  itempoolSummary,
  itempoolTitle,
  itempoolKind,
  itempoolWhom,
  itempoolArt,
} = elementGroup({
  itempoolArt: "div",
  itempoolSearch: "input",
  itempoolCategory: "select",
  itempoolSummary: "p",
  itempoolTitle: "h2",
  itempoolKind: "p",
  itempoolWhom: "p",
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

/** Chosen by the list itself, until the player chooses. */
let offered: HTMLOptionElement | undefined;

function renderItemPools(): void {
  const found = filterItemPools(poolState.itemPools, getValue(itempoolCategory), getValue(itempoolSearch));
  const rows = found.map((pool) => {
    const value = textOf(pool.itempool);
    return { value, text: itemPoolLabel(pool), note: value };
  });
  setRows(itempoolList, rows);
  for (const [at, pool] of found.entries()) {
    const option = itempoolList.options[at];
    if (option) option.dataset.rarity = rarityOfPool(pool);
  }
  // Whoever has typed what he looks for can spawn it at once.
  if (itempoolList.selectedIndex < 0 && rows.length) {
    itempoolList.selectedIndex = 0;
    itempoolList.scrollTop = 0;
    [offered] = itempoolList.selectedOptions;
  }
  updateItemPoolSummary();
}

/** A finger adds what it taps to what is chosen, or takes it out: it means what it taps, not what was offered. */
function choosePools(): void {
  if (offered && document.body.matches(".by-finger")) {
    offered.selected = !itempoolList.selectedOptions.length;
  }
  offered = undefined;
  updateItemPoolSummary();
}

function updateItemPoolSummary(): void {
  const { length: shown } = itempoolList;
  const text = `${shown} shown / ${poolState.itemPools.length} saved`;
  setLine(itempoolSummary, text, shown ? "" : "warning");
  drawPools(selectedItemPoolNames());
}

/** What a click drops, and where: beside its button. */
function drawPools(names: readonly string[]): void {
  const [first = ""] = names;
  const pool = poolState.itemPools.find(({ itempool }) => itempool === first);
  const name = names.length > 1 ? `${names.length} selected` : first && itemPoolDisplayName(first);
  setLine(itempoolTitle, name);
  setLine(itempoolKind, names.length === 1 ? textOf(pool?.category) : "");
  const rarity = names.length === 1 && pool ? rarityOfPool(pool) : "";
  itempoolArt.dataset.rarity = rarity;
  render(rarity ? itemArt({ category: pool?.category, rarity }) : nothing, itempoolArt);
  const where = nearWhom();
  itempoolWhom.classList.toggle("warning", !where);
  const what = html`<span data-i18n-skip>${getValue(itempoolCount) || "1"} × ${name}</span>, <span>${where}</span>`;
  render(
    first ? html`<span>${where ? what : html`<span>Choose a player</span>`}</span>` : nothing,
    itempoolWhom,
  );
}

export function wirePoolList(): void {
  itempoolCount.addEventListener("input", updateItemPoolSummary);
  window.addEventListener("zorv-targets-changed", updateItemPoolSummary);
  itempoolSearch.addEventListener("input", renderItemPools);
  itempoolCategory.addEventListener("change", renderItemPools);
  itempoolList.addEventListener("change", choosePools);
}
