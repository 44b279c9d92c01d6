/** Draws a list of any length: of its many items, only those in sight are in the page, each at its place. */

import { render } from "lit-html";

/** Above and below those in sight, so that nobody scrolls into nothing. */
const SPARE_ROWS = 4;

const heightOf = (rows: number): string => `calc(${rows} * var(--row))`;

interface LongList<Item> {
  /** `.long-list`, which scrolls. */
  list: HTMLElement;
  /** `.long-list-space` in it, which is as high as all rows together. */
  space: HTMLElement;
  /** Gives the rows of these items; `top` is the place of the one at an index among them. */
  rowsOf(items: readonly Item[], top: (at: number) => string): unknown;
}

export function longList<Item>({ list, space, rowsOf }: LongList<Item>) {
  let all: readonly Item[] = [];
  /** In pixels, as the browser has last told: to ask for them anew with each letter typed would take half a frame. */
  const sizes = { row: 0, list: 0, scrolled: 0 };

  function draw(items = all): void {
    all = items;
    space.style.height = heightOf(items.length);
    const { row, list, scrolled } = sizes;
    // The list may have become too short to be scrolled that far.
    const top = Math.max(0, Math.min(scrolled, items.length * row - list));
    const [above, inSight] = row ? [Math.floor(top / row), Math.ceil(list / row)] : [0, 0];
    const first = Math.max(0, above - SPARE_ROWS);
    const drawn = items.slice(first, above + inSight + SPARE_ROWS);
    render(
      rowsOf(drawn, (at) => heightOf(first + at)),
      space,
    );
  }

  function measure(): void {
    const row = all.length ? space.getBoundingClientRect().height / all.length : sizes.row;
    const height = list.clientHeight;
    if (row === sizes.row && height === sizes.list) return;
    // Out of sight, it could not be scrolled back.
    Object.assign(sizes, { row, list: height, scrolled: list.scrollTop });
    draw();
  }

  return {
    draw,
    /** Another choice of items begins with its first; draw it next. */
    toTop(): void {
      if (sizes.scrolled) list.scrollTop = 0;
      sizes.scrolled = 0;
    },
    show(at: number): void {
      list.scrollTop = at * sizes.row;
    },
    /** From now on it follows the user. */
    wire(): void {
      const scroll = () => {
        sizes.scrolled = list.scrollTop;
        draw();
      };
      list.addEventListener("scroll", scroll, { passive: true });
      // They change with the window, with the size of the text, and when the panel is opened.
      const observer = new ResizeObserver(measure);
      for (const element of [list, space]) observer.observe(element);
    },
  };
}
