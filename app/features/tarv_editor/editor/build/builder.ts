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
  code: "",
  /** What the player has made of the item's parts, until its code has them. */
  chosen: undefined as BuiltItem["parts"] | undefined,
  /** Another for each item that the player begins with. */
  begun: {},
  line: statusLine(),
  get item(): BuiltItem | undefined {
    const item = itemNow();
    return item && { ...item, parts: this.chosen ?? item.parts };
  },
  get kind(): number | undefined {
    return this.item && kindOfItem(this.item);
  },
};

const { line } = buildState;

/** As its code has it. */
const itemNow = (): BuiltItem | undefined => takeApart(itemOf(buildState.code)?.text ?? "");

/** As `codesOfSelected` is for the save. */
export const codesOfBuilt = () => (): string[] => [buildState.code].filter(Boolean);

const MOST_SEEDS = 4096;

const KEPT = "zorvEditorBuilt";

/** Whoever loads the page anew finds the item as far as he has built it. */
function take(code: string): void {
  buildState.code = code;
  sessionStorage.setItem(KEPT, code);
}

function begin({ code, parts, begun }: Pick<typeof buildState, "code" | "parts" | "begun">): void {
  Object.assign(buildState, { parts, begun, chosen: undefined });
  take(code);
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

/** He sees it at once: the next part that he clicks is the one that he means. */
export function changeParts(change: (parts: BuiltItem["parts"]) => BuiltItem["parts"]): Promise<boolean> {
  const { begun } = buildState;
  const parts = change(buildState.item?.parts ?? []);
  buildState.chosen = parts;
  redraw();
  return enter(line, async () => {
    if (buildState.begun === begun) await changeItem((item) => ({ ...item, parts }));
  }).finally(() => {
    if (buildState.chosen === parts) buildState.chosen = undefined;
  });
}

/** Of the item with which he has begun by then, which may still be on its way. */
export const setLevel = (level: number): Promise<boolean> =>
  enter(line, () => changeItem((item) => atLevel(item, level)));

/** Whatever is pressed between two changes is meant with the first one alone. */
async function changeItem(change: (item: BuiltItem) => BuiltItem): Promise<void> {
  const item = itemNow();
  if (!item) return;
  const { code } = await itemFrom(textOfItem(change(item)));
  take(code);
  tell(line, "");
}

async function itemFrom(source: string): Promise<{ item: BuiltItem; code: string }> {
  const [found] = await readItems([source]);
  const item = found && takeApart(found.text);
  if (!item) throw new Error("The parts of this item can't be changed.");
  return { item, code: found.code };
}

export const startNew = (kind: number): Promise<boolean> =>
  enter(line, async () => {
    const { code, parts: known, begun } = buildState;
    const takeBack = () => {
      begin({ code, parts: known, begun });
      tell(line, "");
    };
    const { parts } = await readItemData(kind);
    const level = itemOf(buildState.code)?.level ?? HIGHEST_ITEM_LEVEL;
    const seed = Math.ceil(Math.random() * MOST_SEEDS);
    const made = await itemFrom(textOfItem(newItem(kind, level, seed, parts)));
    begin({ ...made, parts, begun: {} });
    tell(line, "New item begun.", "", takeBack);
  });

/** To the item that a new one has taken the place of. */
export const backToLast = (): Promise<boolean> => enter(line, async () => line.undo?.());

/** A code, or an item written out. */
export const buildFrom = (source: string): Promise<boolean> =>
  enter(line, async () => {
    const found = await itemFrom(source);
    const { parts } = await readItemData(kindOfItem(found.item));
    begin({ ...found, parts, begun: {} });
    tell(line, "");
  });

export const putIntoSave = (): Promise<void> =>
  run(line, "", async () => {
    if (!buildState.code) throw new Error(NOTHING_CHOSEN);
    addItems([buildState.code]);
    show("save");
  });
