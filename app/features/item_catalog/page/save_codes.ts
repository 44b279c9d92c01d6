/** Takes codes out of the catalog: to the player's saved items, or to the clipboard. */

import { lineBeside } from "../../../page/actions/answer_place.ts";
import { answerTo } from "../../../page/actions/answers.ts";
import { copyText, grouped, setLine } from "../../../page/controls/lines.ts";
import { changeSavedItems, loadedSavedItems, newBookmark } from "../../saved_items/page/index.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { activeBl4Entry, bl4SelectedEntries } from "./catalog_state.ts";
import { itemOf } from "./known_items.ts";
import { partsOfOpenCode } from "./parts_breakdown.ts";
import { foldersOf, savedFields, withCodes } from "./saved_codes.ts";
import { bl4ValidSerialEntries } from "./select_codes.ts";

async function save(button: HTMLElement, entries: readonly CodeCatalogEntry[], done: string): Promise<void> {
  const answer = answerTo(button);
  const valid = bl4ValidSerialEntries(entries);
  if (!valid.length) {
    return answer.tell({ text: "No valid @U serials were available to bookmark.", kind: "warning" });
  }
  const codes = valid.map((entry) => newBookmark(savedFields(itemOf(entry))));
  const list = await loadedSavedItems();
  const { bookmarks } = withCodes(list, codes);
  const added = bookmarks.length - list.bookmarks.length;
  const told = `${done}: ${grouped(added)} added, ${grouped(codes.length - added)} updated`;
  const folders = foldersOf(codes, bookmarks);
  let problem = "";
  const isSaved = await changeSavedItems(
    (list) => withCodes(list, codes),
    `${told}.`,
    (reason) => {
      problem = reason;
      return reason;
    },
  );
  if (!isSaved) return answer.tell({ text: problem, kind: "bad" });
  const where = folders.length > 1 ? "in the folders" : "in the folder";
  answer.tell({ text: `${told}, ${where}`, details: folders.join(", "), kind: "ok" });
}

export async function bookmarkActiveBl4Code(button: HTMLElement): Promise<void> {
  const entry = activeBl4Entry();
  if (entry) await save(button, [entry], "Bookmarked selected BL4 code locally");
  else answerTo(button).tell({ text: "Select a BL4 code to bookmark.", kind: "warning" });
}

export const importSelectedBl4Bookmarks = (button: HTMLElement): Promise<void> =>
  save(button, bl4SelectedEntries(), "Imported selected BL4 code(s) to bookmarks");

export function copySelectedBl4Serials(button: HTMLElement): Promise<void> {
  const serials = bl4ValidSerialEntries(bl4SelectedEntries()).map(({ serial }) => serial.trim());
  return copyText(serials.join("\n"), lineBeside(button), `${grouped(serials.length)} BL4 serial(s)`);
}

export const copyBl4Serial = (button: HTMLElement): Promise<void> =>
  copyText(activeBl4Entry()?.serial, lineBeside(button), "BL4 serial");

export async function copyBl4Breakdown(button: HTMLElement): Promise<void> {
  const [line, parts] = [lineBeside(button), await partsOfOpenCode()];
  if (parts === undefined) setLine(line, "Cancelled.", "warning");
  else await copyText(parts, line, "BL4 parts breakdown");
}
