/** One rule for every list in which several rows can be picked. The lists keep selection and anchor themselves. */

interface ListSelection {
  selected: Set<string>;
  /** The row from which a Shift+click takes its range; empty when there is none. */
  anchor: string;
}

interface RowClick {
  /** The rows as the list shows them now. */
  orderedKeys: Iterable<string>;
  /** The clicked row. */
  key: string;
  selected: Iterable<string>;
  anchor: string;
}

/** What a mouse or keyboard event says of the keys held. */
type HeldKeys = Partial<Pick<MouseEvent, "ctrlKey" | "metaKey" | "shiftKey">>;

interface GestureFlags {
  toggle: boolean;
  shift: boolean;
}

export const selectionGestureFlags = ({
  multiSelect = false,
  ctrlKey = false,
  metaKey = false,
  shiftKey = false,
}: HeldKeys & { multiSelect?: boolean }): GestureFlags => ({
  toggle: multiSelect || ctrlKey || metaKey,
  shift: shiftKey,
});

export function applySelectionGesture(click: RowClick & GestureFlags): ListSelection {
  // Keys come out of saved files too, where an id may be a number.
  const keys = Array.from(click.orderedKeys, String);
  const selected = new Set(Array.from(click.selected, String));
  const key = String(click.key ?? "");
  const anchor = String(click.anchor ?? "");

  const to = keys.indexOf(key);
  if (!key || to < 0) return { selected, anchor };

  const from = keys.indexOf(anchor);
  if (click.shift && from >= 0) {
    const range = keys.slice(Math.min(from, to), Math.max(from, to) + 1);
    // The anchor stays, so that the next Shift+click extends from the same row.
    return { selected: new Set(click.toggle ? [...selected, ...range] : range), anchor };
  }
  if (!click.toggle) return { selected: new Set([key]), anchor: key };
  if (!selected.delete(key)) selected.add(key);
  return { selected, anchor: key };
}

/** `multiSelect`: the list's "Select Multiple" switch, with which a plain click toggles. */
export const listSelectionGesture = (
  row: RowClick,
  { ctrlKey, metaKey, shiftKey }: Required<HeldKeys>,
  multiSelect = false,
): ListSelection =>
  applySelectionGesture({ ...row, ...selectionGestureFlags({ multiSelect, ctrlKey, metaKey, shiftKey }) });

const used = new WeakSet<ReadonlySet<unknown>>();

/**
 * What has been sent to the game, or added to the AFK lobby's lists, stays chosen: others may get it, too. The next choice
 * is another one, or it would go there a second time. Gives what takes that back: what the game refuses is still to be
 * sent, also together with others.
 */
export function markUsed(chosen: ReadonlySet<unknown>): () => void {
  const isNews = !used.has(chosen);
  used.add(chosen);
  return () => void (isNews && used.delete(chosen));
}

/** What a click on this one adds it to, or takes it out of. */
export const chosenBefore = <Key>(chosen: ReadonlySet<Key>, clicked?: Key): ReadonlySet<Key> =>
  used.has(chosen) && (clicked === undefined || !chosen.has(clicked)) ? new Set() : chosen;

/** What is left of the choice in a list that has changed. */
export function chosenIn<Key>(chosen: ReadonlySet<Key>, isThere: (key: Key) => boolean): ReadonlySet<Key> {
  const left = new Set([...chosen].filter(isThere));
  if (used.has(chosen)) used.add(left);
  return left;
}

export const ZorvListSelection = { applySelectionGesture, selectionGestureFlags };
