/** What the player does with the items of the save. */

import { applySelectionGesture, selectionGestureFlags } from "../../../../page/controls/list_selection.ts";
import { type BuiltItem, takeApart, textOfItem } from "../build/parts.ts";
import { itemOf, nameOf, readItems } from "../known_items.ts";
import { redraw } from "../redraw.ts";
import { enter, run, tell } from "../status_line.ts";
import { addRows, changeRows, type ItemRow, newRow, takesMore } from "./draft.ts";
import { allRows, edit, rowsInSight, saveState, selectedRows, undo } from "./session.ts";

const { itemLine, addLine } = saveState;

/** The list's rows that fit the search. */
export function rowsShown(): ItemRow[] {
  const words = saveState.filter.toLowerCase().split(/\s+/);
  return rowsInSight().filter(({ code }) => {
    const item = itemOf(code);
    const text = [nameOf(item), item?.type, item?.rarity, code].join(" ").toLowerCase();
    return words.every((word) => text.includes(word));
  });
}

export function select(ids: Iterable<string>, anchor = ""): void {
  saveState.selected = new Set(ids);
  saveState.anchor = anchor;
  tell(itemLine, "");
}

export function selectRow({ id }: ItemRow, event: MouseEvent): void {
  const { selected, anchor } = saveState;
  const orderedKeys = rowsShown().map((row) => row.id);
  const flags = selectionGestureFlags(event);
  const next = applySelectionGesture({ orderedKeys, key: id, selected, anchor, ...flags });
  select(next.selected, next.anchor);
}

export function showList(list: number): void {
  saveState.list = list;
  select([]);
}

export function setLevel(level: number): Promise<boolean> {
  const { selected } = saveState;
  return enter(itemLine, async () => {
    const rows = selectedRows({ selected });
    const items = await readItems(
      rows.map(({ code }) => code),
      level,
    );
    const codes = new Map(rows.map(({ id }, at) => [id, items[at]?.code]));
    edit((draft) => changeRows(draft, ({ id, code }) => codes.get(id) ?? code));
  });
}

/** For a click that is meant with the items that are selected by then: gives their codes as they are once asked for. */
export function codesOfSelected(): () => string[] {
  const { selected } = saveState;
  return () => selectedRows({ selected }).map(({ code }) => code);
}

export function copyCodes(): Promise<void> {
  const codesNow = codesOfSelected();
  return run(itemLine, "", async () => {
    await navigator.clipboard.writeText(codesNow().join("\n")).catch(() => {
      throw new Error("The codes could not be copied.");
    });
    tell(itemLine, "Codes copied.", "ok");
  });
}

export function takeOut(): Promise<void> {
  const { selected } = saveState;
  return run(itemLine, "", async () => {
    const count = selectedRows({ selected }).length;
    edit((draft) => changeRows(draft, ({ id, code }) => (selected.has(id) ? null : code)));
    if (saveState.selected === selected) select([]);
    tell(itemLine, `${count} item(s) taken out.`, "", () => {
      undo();
      select(selected);
    });
  });
}

/** What the player has made of the items' parts, by their rows' ids, until their codes have them. */
const chosen = new Map<string, readonly string[]>();

export function itemAt(id: string): BuiltItem | undefined {
  const { code = "" } = allRows().find((row) => row.id === id) ?? {};
  const item = takeApart(itemOf(code)?.text ?? "");
  return item && { ...item, parts: chosen.get(id) ?? item.parts };
}

/** He sees it at once: the next part that he clicks is the one that he means. */
export function changeParts(
  id: string,
  change: (parts: readonly string[]) => readonly string[],
): Promise<boolean> {
  const parts = change(itemAt(id)?.parts ?? []);
  chosen.set(id, parts);
  redraw();
  return enter(itemLine, async () => {
    // Whatever else he has changed of the item by then stays.
    const item = itemAt(id);
    if (!item) return;
    const [made] = await readItems([textOfItem({ ...item, parts })]);
    if (made) edit((draft) => changeRows(draft, (row) => (row.id === id ? made.code : row.code)));
  }).finally(() => {
    if (chosen.get(id) === parts) chosen.delete(id);
  });
}

/** The last of them may stand far below. */
const showSelected = (): number =>
  requestAnimationFrame(() =>
    document.querySelector(".item-list [aria-pressed=true]")?.scrollIntoView({ block: "nearest" }),
  );

/** The list that new items go to, by its place; -1 in a save without one. */
export const listForNew = (): number => saveState.session?.drafts[0].lists.findIndex(takesMore) ?? -1;

export function addItems(codes: readonly string[]): void {
  const list = listForNew();
  const path = saveState.session?.drafts[0].lists[list]?.path;
  if (!path) return;
  const rows = codes.map(newRow);
  edit((draft) => addRows(draft, path, rows));
  Object.assign(saveState, { list, filter: "" });
  select(rows.map(({ id }) => id));
  showSelected();
}

/** They are on their way into this save, also if the player opens or saves one meanwhile. */
export async function addPasted(text: string): Promise<void> {
  if (addLine.isBusy) return;
  void enter(addLine, async () => {
    const items = await readItems(text);
    if (!items.length) throw new Error("There is no item code in this text.");
    addItems(items.map(({ code }) => code));
    saveState.isAdding = false;
  });
  await run(addLine, "", async () => {});
}
