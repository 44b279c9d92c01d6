/** The item that the player builds, new or out of another one. */

import type { ItemKind, KindPart } from "../../../item_resolver/shared/index.ts";
import { itemOf, NOTHING_CHOSEN, readItems } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL } from "../level_field.ts";
import { redraw } from "../redraw.ts";
import { addItems } from "../save/item_edits.ts";
import { readItemData } from "../service.ts";
import { attempt, enter, run, statusLine, tell } from "../status_line.ts";
import { show } from "../view.ts";
import { atLevel, type BuiltItem, kindOfItem, newItem, takeApart, textOfItem } from "./parts.ts";

export const buildState = {
  kinds: [] as ItemKind[],
  /** Those of the item's kind. */
  parts: [] as KindPart[],
  item: undefined as BuiltItem | undefined,
  code: "",
  /** Another for each item that the player begins with. */
  begun: {},
  line: statusLine(),
  get kind(): number | undefined {
    return this.item && kindOfItem(this.item);
  },
};

const { line } = buildState;

/** As `codesOfSelected` is for the save. */
export const codesOfBuilt = () => (): string[] => [buildState.code].filter(Boolean);

const MOST_SEEDS = 4096;

const KEPT = "zorvEditorBuilt";

/** Whoever loads the page anew finds the item as far as he has built it. */
function take(built: Partial<Pick<typeof buildState, "item" | "code" | "parts" | "begun">>): void {
  Object.assign(buildState, built);
  sessionStorage.setItem(KEPT, buildState.code);
}

export async function buildAgain(): Promise<void> {
  const code = sessionStorage.getItem(KEPT);
  if (code) await buildFrom(code);
}

export const loadKinds = (): Promise<boolean> =>
  attempt(line, async () => {
    buildState.kinds = (await readItemData()).kinds;
    redraw();
  });

/** The item's code follows what the player chooses. */
export function changeItem(change: (item: BuiltItem) => BuiltItem): Promise<boolean> {
  if (buildState.item) buildState.item = change(buildState.item);
  redraw();
  return enter(line, encode);
}

/** Of the item with which he has begun by then, which may still be on its way. */
export const setLevel = (level: number): Promise<boolean> =>
  enter(line, async () => {
    if (buildState.item) buildState.item = atLevel(buildState.item, level);
    await encode();
  });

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
    const { item, code, parts: known, begun } = buildState;
    const takeBack = () => {
      take({ item, code, parts: known, begun });
      tell(line, "");
    };
    const { parts } = await readItemData(kind);
    const level = itemOf(buildState.code)?.level ?? HIGHEST_ITEM_LEVEL;
    const seed = Math.ceil(Math.random() * MOST_SEEDS);
    const made = await itemFrom(textOfItem(newItem(kind, level, seed, parts)));
    take({ ...made, parts, begun: {} });
    tell(line, "New item begun.", "", takeBack);
  });

/** To the item that a new one has taken the place of. */
export const backToLast = (): Promise<boolean> => enter(line, async () => line.undo?.());

/** A code, or an item written out. */
export const buildFrom = (source: string): Promise<boolean> =>
  enter(line, async () => {
    const found = await itemFrom(source);
    const { parts } = await readItemData(kindOfItem(found.item));
    take({ ...found, parts, begun: {} });
    tell(line, "");
  });

export const putIntoSave = (): Promise<void> =>
  run(line, "", async () => {
    if (!buildState.code) throw new Error(NOTHING_CHOSEN);
    addItems([buildState.code]);
    show("save");
  });
