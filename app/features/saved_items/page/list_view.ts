/** Draws the items of the folder in view. */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { longList } from "../../../page/controls/long_list.ts";
import { elementGroup } from "../../../page/elements.ts";
import { textOf } from "../../../shared/loose_values.ts";
import {
  bindSavedCardTitle,
  itemArt,
  kindOf,
  rarityOf,
  savedCardNames,
  savedItemCard,
} from "../../item_cards/page/index.ts";
import { folderPath, type SerialBookmark } from "../shared/index.ts";
import { selectionChanged } from "./delivery_source.ts";
import { savedItems } from "./held_list.ts";
import { factsOf, learnFacts, onNewFacts } from "./item_facts.ts";
import { listState } from "./list_state.ts";
import { itemsInView, selectedItems } from "./saved_list.ts";

export const { bookmarkSearch } = elementGroup({ bookmarkSearch: "input" });
const { bookmarkCount, bookmarkRows, bookmarkRowsSpace, bookmarkRowsNote } = elementGroup({
  bookmarkCount: "p",
  bookmarkRows: "div",
  bookmarkRowsSpace: "div",
  bookmarkRowsNote: "div",
});

const rows = longList<SerialBookmark>({
  list: bookmarkRows,
  space: bookmarkRowsSpace,
  rowsOf(drawn, top) {
    tiles = new Map(drawn.map((item) => [keyOf(item), tiles.get(keyOf(item)) ?? createTile(item)]));
    learnSoon(drawn);
    return repeat(
      drawn,
      ({ id }) => id,
      (item, at) => rowOf(item, top(at)),
    );
  },
});

/** Nobody reads what he scrolls past, or what the next letter takes away again. */
const REST_MS = 60;
let due: number | undefined;

function learnSoon(items: readonly SerialBookmark[]): void {
  clearTimeout(due);
  due = window.setTimeout(() => void learnFacts(items), REST_MS);
}

export const bookmarkSelectedEntries = (): readonly SerialBookmark[] =>
  selectedItems(listState.bookmarkVisibleRows, {
    checked: listState.bookmarkCheckedIds,
    active: listState.bookmarkActiveId,
    isMultiple: listState.bookmarkMultiSelect,
  });

/** After anything that changes which items are in view, or what is known of them. */
export function renderBookmarks(): void {
  listState.bookmarkVisibleRows = itemsInView(savedItems.bookmarks, {
    folder: listState.bookmarkFilterGroup,
    search: bookmarkSearch.value,
    nameOnCard: (serial) => savedCardNames.get(serial)?.name,
  });
  drawSelection();
}

/** After each click on an item. */
export function drawSelection(): void {
  const { bookmarks } = savedItems;
  const inView = listState.bookmarkVisibleRows.length;
  const selected = bookmarkSelectedEntries().length;
  setLine(
    bookmarkCount,
    `${grouped(inView)} shown / ${grouped(bookmarks.length)} saved | ${grouped(selected)} selected`,
    inView || !bookmarks.length ? "" : "warning",
  );
  render(noteOnEmptyList(), bookmarkRowsNote);
  rows.draw(listState.bookmarkVisibleRows);
  selectionChanged();
}

function noteOnEmptyList() {
  const { bookmarks, bookmarkLoadProblem } = savedItems;
  if (bookmarkLoadProblem)
    return html`<p>${bookmarkLoadProblem}</p><button data-load-bookmarks>Load again</button>`;
  if (listState.bookmarkVisibleRows.length) return nothing;
  if (bookmarks.length) return html`<p>No bookmarks match the current search and group filter.</p>`;
  return html`<p>No saved serial bookmarks yet.</p><button data-new-bookmark>+ Add item codes</button>`;
}

function rowOf(item: SerialBookmark, top: string) {
  const { title, card } = tiles.get(keyOf(item)) ?? {};
  const isSelected = listState.bookmarkCheckedIds.has(item.id);
  const isInForm = item.id === listState.bookmarkActiveId;
  const facts = factsOf(item);
  return html`<div class="long-row bookmark-row ${isSelected ? "selected" : ""}" data-bookmark=${item.id}
    data-rarity=${rarityOf(facts)} style="top: ${top}">
    <button data-i18n-skip aria-pressed=${isSelected} aria-current=${isInForm}>
      ${title}<small>${noteOf(item, facts, title?.textContent)}</small>
      <span>${kindOf(facts)}</span><span>${facts.manufacturer}</span><b>${facts.level}</b>
    </button>
    ${itemArt(facts, card)}
  </div>`;
}

/** Two items of one name differ somewhere in it. */
const shortened = (serial: string): string =>
  serial.length > 82 ? `${serial.slice(0, 42)}...${serial.slice(-24)}` : serial;

/** Under the player's own name for it, the game's. */
function noteOf(
  { group, serial }: SerialBookmark,
  { item_type, rarity }: ReturnType<typeof factsOf>,
  title: string | null | undefined,
): string {
  const isElsewhere = folderPath(group) !== folderPath(listState.bookmarkFilterGroup) && group !== item_type;
  const nameOnCard = nameBeside({ name: title ?? "", serial });
  const texts = [textOf(rarity), nameOnCard, isElsewhere ? group : "", shortened(serial)];
  return texts.filter(Boolean).join(" · ");
}

type NamedItem = Pick<SerialBookmark, "name" | "serial">;

/** What the game calls an item, where its name does not say it. */
function nameBeside({ name, serial }: NamedItem): string {
  const nameOnCard = savedCardNames.get(serial)?.name ?? "";
  return name.includes(nameOnCard) ? "" : nameOnCard;
}

export const shownName = (item: NamedItem): string =>
  [item.name, nameBeside(item)].filter(Boolean).join(" · ");

/** Nobody reads more before he answers, and thousands would keep the question from him for seconds. */
const MOST_NAMES = 200;

/** For questions, where a number alone does not tell a slip. */
export function listOfNames(items: readonly NamedItem[]): HTMLElement {
  const others = items.length - MOST_NAMES;
  const list = document.createElement("ul");
  list.className = "saved-names";
  render(
    [
      items.slice(0, MOST_NAMES).map((item) => html`<li data-i18n-skip>${shownName(item)}</li>`),
      others > 0 ? html`<li>${`and ${grouped(others)} more`}</li>` : nothing,
    ],
    list,
  );
  return list;
}

interface Tile {
  title: HTMLElement;
  card: HTMLElement;
}

/** Those that are drawn: to load a card takes a while, so it stays for as long as its item does. */
let tiles: ReadonlyMap<string, Tile> = new Map();

const keyOf = ({ id, name, serial }: SerialBookmark): string => [id, name, serial].join("\n");

function createTile(item: SerialBookmark): Tile {
  const title = document.createElement("strong");
  const card = savedItemCard(item);
  bindSavedCardTitle(card, title, item);
  card.addEventListener("zorv-card-name", drawSelection);
  return { title, card };
}

/** Another choice of items begins with its first. */
export function showFromTop(search = bookmarkSearch.value): void {
  bookmarkSearch.value = search;
  rows.toTop();
  renderBookmarks();
}

/** What has just been added stands at the end of a long list. */
export function showItem(id: string): void {
  const at = listState.bookmarkVisibleRows.findIndex((item) => item.id === id);
  if (at >= 0) rows.show(at);
}

export function wireList(): void {
  bookmarkSearch.addEventListener("input", () => showFromTop());
  onNewFacts(drawSelection);
  rows.wire();
}
