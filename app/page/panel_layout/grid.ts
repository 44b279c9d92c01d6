/**
 * Where panels stand on the grid of a tab: 48 columns, whatever its width, and rows of a fixed height. Nothing pushes
 * anything aside here, but whoever stands below another one keeps his distance when that one grows or shrinks.
 */

export const COLS = 48;
/** In pixels. */
export const CELL_HEIGHT = 18;
/** Narrower, no panel can be read. */
export const MIN_PANEL_COLS = 12;
/** Lower, the player makes none. */
export const MIN_PANEL_ROWS = 8;

export interface Size {
  w: number;
  h: number;
}

export interface Place extends Size {
  x: number;
  y: number;
}

export const bottomOf = ({ y, h }: Place): number => y + h;

const sharesColumns = (one: Place, other: Place): boolean =>
  one.x < other.x + other.w && other.x < one.x + one.w;

/** The first free row below all that stands in the same columns. */
export const freeRow = (others: readonly Place[], place: Place): number =>
  Math.max(0, ...others.filter((other) => sharesColumns(other, place)).map(bottomOf));

/** What shows nothing for the moment, such as a result, lets others cover its place: it appears below them. */
const isAbove = (one: Place, other: Place): boolean =>
  sharesColumns(one, other) && (bottomOf(one) <= other.y || (other.h === 0 && one.y <= other.y));

const downwards = (one: Place, other: Place): number => one.y - other.y;

/** Everything in its place, as high as it is by now. */
export function settle<Item extends Place>(
  items: readonly Item[],
  rowsOf: (item: Item) => number,
): readonly Item[] {
  const settled = new Map<Item, Item>();
  for (const item of [...items].sort(downwards)) {
    const above = [...settled].filter(([before]) => isAbove(before, item));
    const distance = ([before]: readonly [Item, Item]) => Math.max(0, item.y - bottomOf(before));
    const nearest = Math.min(...above.map(distance));
    const rows = above.map((pair) => bottomOf(pair[1]) + (distance(pair) === nearest ? nearest : 0));
    const y = rows.length ? Math.max(...rows) : item.y;
    settled.set(item, { ...item, y, h: rowsOf(item) });
  }
  return items.map((item) => settled.get(item) ?? item);
}

/** Moves everything up as far as it goes, each in its columns. Nothing covers anything afterwards. */
export function compact<Item extends Place>(items: readonly Item[]): readonly Item[] {
  const packed = new Map<Item, Item>();
  for (const item of [...items].sort(downwards)) {
    packed.set(item, { ...item, y: freeRow([...packed.values()], item) });
  }
  return items.map((item) => packed.get(item) ?? item);
}

const overlap = (one: Place, other: Place): boolean =>
  sharesColumns(one, other) && one.y < bottomOf(other) && other.y < bottomOf(one);

/** The highest place that is free for something of this size, beside or below what stands there. */
export function roomFor(others: readonly Place[], { w, h }: Size): Place {
  const ascending = (numbers: readonly number[]) => [...new Set([0, ...numbers])].sort((a, b) => a - b);
  const columns = ascending(others.flatMap(({ x, w }) => [x, x + w])).filter((x) => x + w <= COLS);
  const places = ascending(others.map(bottomOf)).flatMap((y) => columns.map((x) => ({ x, y, w, h })));
  // Below everything, there always is room.
  return places.find((place) => !others.some((other) => overlap(place, other))) ?? { x: 0, y: 0, w, h };
}

/** Within the grid, and no smaller than can be used. */
export function fit<Item extends Place>(place: Item): Item {
  const w = Math.min(Math.max(Math.round(place.w), MIN_PANEL_COLS), COLS);
  const x = Math.min(Math.max(Math.round(place.x), 0), COLS - w);
  return { ...place, x, w, y: Math.max(Math.round(place.y), 0) };
}

/** How much of its width and height the middle of a panel takes: dropped there, another one joins it. */
const STACK_ZONE = 0.45;

export interface Point {
  x: number;
  y: number;
}

function isIn({ x, y, w, h }: Place, point: Point, part = 1): boolean {
  const isWithin = (at: number, start: number, size: number) =>
    Math.abs(at - start - size / 2) <= (size * part) / 2;
  return isWithin(point.x, x, w) && isWithin(point.y, y, h);
}

/** How much of the smaller one. */
export function coveredPart(one: Place, other: Place): number {
  const shared = (start: "x" | "y", size: "w" | "h") =>
    Math.max(
      0,
      Math.min(one[start] + one[size], other[start] + other[size]) - Math.max(one[start], other[start]),
    );
  return (shared("x", "w") * shared("y", "h")) / Math.max(1, Math.min(one.w * one.h, other.w * other.h));
}

/** Whom a panel would join if it were dropped now: what the pointer is on, or else what it covers most. */
export function aimOf<Item extends Place & { z: number }>(
  others: readonly Item[],
  dragged: Place,
  pointer: Point,
): Item | undefined {
  const inFront = [...others].sort((one, other) => other.z - one.z);
  const under = inFront.find((item) => isIn(item, pointer));
  if (under && isIn(under, pointer, STACK_ZONE)) return under;
  const covered = others.map((item) => ({ item, part: coveredPart(item, dragged) }));
  const most = Math.max(STACK_ZONE, ...covered.map(({ part }) => part));
  return covered.find(({ part }) => part === most)?.item;
}

/** Nobody aims better. */
const SLIGHT = 2;

/** Whoever drops a panel onto the edge of another one means the place beside it. */
export function besideOthers<Item extends Place>(dropped: Item, others: readonly Place[]): Item {
  let place = dropped;
  for (const other of others) {
    if (coveredPart(place, other) === 0) continue;
    const ways = [
      { x: 0, y: bottomOf(other) - place.y },
      { x: 0, y: other.y - bottomOf(place) },
      { x: other.x + other.w - place.x, y: 0 },
      { x: other.x - place.x - place.w, y: 0 },
    ];
    const way = ways.find(({ x, y }) => Math.abs(x + y) <= SLIGHT);
    if (way) place = fit({ ...place, x: place.x + way.x, y: place.y + way.y });
  }
  return place;
}
