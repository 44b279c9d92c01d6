/** The item that the player builds, new or out of another one. */

import { newestAnswers } from "../../../../page/newest_answer.ts";
import type { ItemKind, KindPart } from "../../../item_resolver/shared/index.ts";
import { itemOf, readItems } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL } from "../level_field.ts";
import { redraw } from "../redraw.ts";
import { addItems, exchangeItem } from "../save/item_edits.ts";
import { readItemData } from "../service.ts";
import { attempt, statusLine, tell } from "../status_line.ts";
import { show } from "../view.ts";
import { type BuiltItem, kindOfItem, newItem, takeApart, textOfItem } from "./parts.ts";

export const buildState = {
  kinds: [] as ItemKind[],
  /** Those of the item's kind. */
  parts: [] as KindPart[],
  item: undefined as BuiltItem | undefined,
  code: "",
  /** What the save has in its place; empty for a new one. */
  origin: "",
  line: statusLine(),
};

const { line } = buildState;

/** Whatever the player chose last counts. */
const answers = newestAnswers();

const MOST_SEEDS = 4096;

export const loadKinds = (): Promise<void> =>
  attempt(line, async () => {
    buildState.kinds = (await readItemData()).kinds;
    redraw();
  });

/** The item's code follows what the player chooses. */
export const changeItem = (change: Partial<BuiltItem>, level?: number): Promise<void> =>
  attempt(line, async () => {
    if (!buildState.item) return;
    buildState.item = { ...buildState.item, ...change };
    tell(line, "");
    const [made] = (await answers.wait(readItems([textOfItem(buildState.item)], level))) ?? [];
    if (made) Object.assign(buildState, { item: takeApart(made.text), code: made.code });
    redraw();
  });

export const startNew = (kind: number): Promise<void> =>
  attempt(line, async () => {
    const { parts } = (await answers.wait(readItemData(kind))) ?? {};
    if (!parts) return;
    const level = itemOf(buildState.code)?.level ?? HIGHEST_ITEM_LEVEL;
    const seed = Math.ceil(Math.random() * MOST_SEEDS);
    Object.assign(buildState, { parts, item: newItem(kind, level, seed, parts), origin: "" });
    await changeItem({});
  });

/** A code, or an item written out. */
export const buildFrom = (source: string): Promise<void> =>
  attempt(line, async () => {
    const [found] = (await answers.wait(readItems([source]))) ?? [];
    if (!found) return;
    const item = takeApart(found.text);
    if (!item) throw new Error("The parts of this item can't be changed.");
    const { parts } = await readItemData(kindOfItem(item));
    Object.assign(buildState, { item, parts, code: found.code, origin: found.code });
    tell(line, "");
  });

export function putBack(): void {
  exchangeItem(buildState.origin, buildState.code);
  buildState.origin = buildState.code;
  show("save");
}

export function addToSave(): void {
  addItems([buildState.code]);
  show("save");
}
