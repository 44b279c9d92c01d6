/** The item that the player builds, new or out of another one. */

import type { ItemKind, KindPart } from "../../../item_resolver/shared/index.ts";
import { itemOf, NOTHING_CHOSEN, readItems } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL } from "../level_field.ts";
import { redraw } from "../redraw.ts";
import { addItems, exchangeItem, type ItemOrigin, isInSave } from "../save/item_edits.ts";
import { selectedRows } from "../save/session.ts";
import { readItemData } from "../service.ts";
import { attempt, enter, run, statusLine, tell } from "../status_line.ts";
import { show } from "../view.ts";
import { type BuiltItem, kindOfItem, newItem, takeApart, textOfItem } from "./parts.ts";

/** The item of the save that is being changed: its row, or else one with the code that it had. */
const NOWHERE: ItemOrigin = { id: "", code: "" };

export const buildState = {
  kinds: [] as ItemKind[],
  /** Those of the item's kind. */
  parts: [] as KindPart[],
  item: undefined as BuiltItem | undefined,
  code: "",
  origin: NOWHERE,
  line: statusLine(),
};

const { line } = buildState;

const MOST_SEEDS = 4096;

const KEPT = "zorvEditorBuilt";

/** Whoever loads the page anew finds the item as far as he has built it. */
function take(built: Partial<Pick<typeof buildState, "item" | "code" | "parts" | "origin">>): void {
  Object.assign(buildState, built);
  const { code, origin } = buildState;
  sessionStorage.setItem(KEPT, JSON.stringify({ code, was: origin.code }));
}

export async function buildAgain(): Promise<void> {
  const { code, was } = JSON.parse(sessionStorage.getItem(KEPT) ?? "{}");
  // The rows of the save have other ids by now.
  if (code && (await buildFrom(code))) take({ origin: { ...NOWHERE, code: was } });
}

export const loadKinds = (): Promise<boolean> =>
  attempt(line, async () => {
    buildState.kinds = (await readItemData()).kinds;
    redraw();
  });

/** The item's code follows what the player chooses. */
export function changeItem(change: Partial<BuiltItem>): Promise<boolean> {
  if (buildState.item) buildState.item = { ...buildState.item, ...change };
  redraw();
  return enter(line, encode);
}

async function encode(): Promise<void> {
  const { item } = buildState;
  if (!item) return;
  try {
    const made = await itemFrom(textOfItem(item));
    // He may have gone on: then the next code has it all.
    if (buildState.item === item) take(made);
    tell(line, "");
  } catch (error) {
    // What can't be built is not shown as if it were.
    buildState.item = takeApart(itemOf(buildState.code)?.text ?? "");
    throw error;
  }
}

async function itemFrom(source: string): Promise<{ item: BuiltItem; code: string }> {
  const [found] = await readItems([source]);
  const item = found && takeApart(found.text);
  if (!item) throw new Error("The parts of this item can't be changed.");
  return { item, code: found.code };
}

export const startNew = (kind: number): Promise<boolean> =>
  enter(line, async () => {
    const { parts } = await readItemData(kind);
    const level = itemOf(buildState.code)?.level ?? HIGHEST_ITEM_LEVEL;
    const seed = Math.ceil(Math.random() * MOST_SEEDS);
    const made = await itemFrom(textOfItem(newItem(kind, level, seed, parts)));
    take({ ...made, parts, origin: { ...NOWHERE } });
    tell(line, "");
  });

/** A code, or an item written out. */
export const buildFrom = (source: string, id = ""): Promise<boolean> =>
  enter(line, async () => {
    const found = await itemFrom(source);
    const { parts } = await readItemData(kindOfItem(found.item));
    take({ ...found, parts, origin: { id, code: found.code } });
    tell(line, "");
  });

export function buildSelected(): Promise<void> {
  show("build");
  return run(line, "", async () => {
    const [row] = selectedRows();
    if (row) await buildFrom(row.code, row.id);
  });
}

/** Back to where it came from, or as a new one. */
export const putIntoSave = (): Promise<void> =>
  run(line, "", async () => {
    const { origin, code } = buildState;
    if (!code) throw new Error(NOTHING_CHOSEN);
    if (isInSave(origin)) {
      exchangeItem(origin, code);
      take({ origin: { ...origin, code } });
    } else addItems([code]);
    show("save");
  });
