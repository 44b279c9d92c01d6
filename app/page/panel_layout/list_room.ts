/** What a panel has to spare once the player has sized it, or lacks, its list takes upon itself. */

const LISTS = "select:is([size], [multiple]), textarea, .long-list";

/** Their heights are from here: others may be the player's. */
const fitted = new WeakSet<HTMLElement>();

/** In pixels: in a lower one, nobody finds anything. */
const LEAST = 96;

/** Below zero, that much is out of sight. */
function spareHeight(panel: HTMLElement): number {
  if (panel.scrollHeight > panel.clientHeight) return panel.clientHeight - panel.scrollHeight;
  const { bottom } = panel.getBoundingClientRect();
  const parts = panel.querySelectorAll(":scope > :not(.at-foot)");
  const ends = Array.from(parts, (part) => part.getBoundingClientRect().bottom);
  return Math.floor(bottom - Number.parseFloat(getComputedStyle(panel).paddingBottom) - Math.max(...ends));
}

export function fitLists(panel: HTMLElement, isSized: boolean): void {
  const lists = [...panel.querySelectorAll<HTMLElement>(LISTS)].filter((list) => list.checkVisibility());
  for (const list of lists) if (fitted.delete(list)) list.style.height = "";
  const [first] = lists;
  if (!first || !isSized) return;
  const spare = spareHeight(panel);
  const { top } = first.getBoundingClientRect();
  // Those beside it end where it does.
  const abreast = lists.filter((list) => Math.abs(list.getBoundingClientRect().top - top) < LEAST / 2);
  const heights = abreast.map((list) => list.offsetHeight + spare);
  // Where the panel scrolls all the same, a low list would help nobody.
  if (heights.some((height) => height < LEAST)) return;
  for (const [at, list] of abreast.entries()) {
    list.style.height = `${heights[at]}px`;
    fitted.add(list);
  }
}
