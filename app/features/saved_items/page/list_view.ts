/** Draws the items of the folder in view. */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { elementGroup } from "../../../page/elements.ts";
import { grouped, setLine } from "../../../page/lines.ts";
import { bindSavedCardTitle, savedCardNames, savedItemCard } from "../../item_cards/page/index.ts";
import type { SerialBookmark } from "../shared/index.ts";
import { selectionChanged } from "./delivery_source.ts";
import { savedItems } from "./held_list.ts";
import { listState } from "./list_state.ts";
import { bookmarkSummarySerial, itemsInView, selectedItems } from "./saved_list.ts";

const { bookmarkSearch, bookmarkCount, bookmarkRows, bookmarkRowsSpace, bookmarkRowsNote } = elementGroup({
  bookmarkSearch: "input",
  bookmarkCount: "p",
  bookmarkRows: "div",
  bookmarkRowsSpace: "div",
  bookmarkRowsNote: "div",
});

/** Above and below those in sight, so that nobody scrolls into nothing. */
const SPARE_ROWS = 4;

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
    inView ? "ok" : "warning",
  );
  render(noteOnEmptyList(), bookmarkRowsNote);
  drawRows();
  selectionChanged();
}

function noteOnEmptyList() {
  const { bookmarks, bookmarkLoadProblem } = savedItems;
  if (bookmarkLoadProblem)
    return html`<p>${bookmarkLoadProblem}</p><button data-load-bookmarks>Load again</button>`;
  if (listState.bookmarkVisibleRows.length) return nothing;
  return html`<p>${
    bookmarks.length
      ? "No bookmarks match the current search and group filter."
      : "No saved serial bookmarks yet. Add a name and one @U serial, then Save."
  }</p>`;
}

/** In pixels, as the browser has last told: to ask for them anew with each letter typed would take half a frame. */
const sizes = { row: 0, list: 0, scrolled: 0 };

function drawRows(): void {
  const { bookmarkVisibleRows: items } = listState;
  bookmarkRowsSpace.style.height = heightOf(items.length);
  const { row, list, scrolled } = sizes;
  // The list may have become too short to be scrolled that far.
  const top = Math.max(0, Math.min(scrolled, items.length * row - list));
  const [above, inSight] = row ? [Math.floor(top / row), Math.ceil(list / row)] : [0, 0];
  const first = Math.max(0, above - SPARE_ROWS);
  const drawn = items.slice(first, above + inSight + SPARE_ROWS);
  tiles = new Map(drawn.map((item) => [keyOf(item), tiles.get(keyOf(item)) ?? createTile(item)]));
  const rows = repeat(
    drawn,
    ({ id }) => id,
    (item, at) => rowOf(item, first + at),
  );
  render(rows, bookmarkRowsSpace);
}

const heightOf = (rows: number): string => `calc(${rows} * var(--row))`;

function rowOf(item: SerialBookmark, at: number) {
  const { words, card } = tiles.get(keyOf(item)) ?? {};
  const isSelected = listState.bookmarkCheckedIds.has(item.id);
  const isInForm = item.id === listState.bookmarkActiveId;
  const look = `bookmark-row with-card ${isSelected ? "selected" : ""}`;
  return html`<div class=${look} data-bookmark=${item.id} style="top: ${heightOf(at)}">
    <button data-i18n-skip aria-pressed=${isSelected} aria-current=${isInForm}>${words}</button>${card}
  </div>`;
}

interface Tile {
  words: readonly HTMLElement[];
  card: HTMLElement;
}

/** Those that are drawn: to load a card takes a while, so it stays for as long as its item does. */
let tiles: ReadonlyMap<string, Tile> = new Map();

const keyOf = ({ id, name, group, serial }: SerialBookmark): string => [id, name, group, serial].join("\n");

function createTile(item: SerialBookmark): Tile {
  const [title, line] = [document.createElement("strong"), document.createElement("span")];
  const card = savedItemCard(item);
  bindSavedCardTitle(card, title, item);
  // Under the game's name for it, a player looks for his own.
  const drawLine = () => {
    const label = title.textContent === item.name ? [] : [item.name];
    line.textContent = [...label, item.group, bookmarkSummarySerial(item.serial)].join(" · ");
  };
  card.addEventListener("zorv-card-name", drawLine);
  drawLine();
  return { words: [title, line], card };
}

function measure(): void {
  const { length } = listState.bookmarkVisibleRows;
  const row = length ? bookmarkRowsSpace.getBoundingClientRect().height / length : sizes.row;
  const list = bookmarkRows.clientHeight;
  if (row === sizes.row && list === sizes.list) return;
  Object.assign(sizes, { row, list });
  drawRows();
}

/** Another choice of items begins with its first. */
export function showFromTop(search = bookmarkSearch.value): void {
  bookmarkSearch.value = search;
  if (sizes.scrolled) bookmarkRows.scrollTop = 0;
  sizes.scrolled = 0;
  renderBookmarks();
}

/** What has just been added stands at the end of a long list. */
export function showItem(id: string): void {
  const at = listState.bookmarkVisibleRows.findIndex((item) => item.id === id);
  if (at >= 0) bookmarkRows.scrollTop = at * sizes.row;
}

export function wireList(): void {
  bookmarkSearch.addEventListener("input", () => showFromTop());
  const scroll = () => {
    sizes.scrolled = bookmarkRows.scrollTop;
    drawRows();
  };
  bookmarkRows.addEventListener("scroll", scroll, { passive: true });
  // They change with the window, with the size of the text, and when the panel is opened.
  const observer = new ResizeObserver(measure);
  for (const element of [bookmarkRows, bookmarkRowsSpace]) observer.observe(element);
}
