/** For items from elsewhere in the page. */

import type { Answer } from "../../../page/actions/answers.ts";
import { changeSavedItems, loadedSavedItems, savedItems } from "./held_list.ts";
import { addItems } from "./list_changes.ts";
import { bookmarkGeneratedTitles } from "./save_form.ts";
import { newBookmark, type SavedList } from "./saved_list.ts";

/** Puts codes among the saved items, each of them once. */
export async function keepCodes(codes: readonly string[], answer: Answer): Promise<void> {
  const missingIn = ({ bookmarks }: SavedList) => {
    const saved = new Set(bookmarks.map(({ serial }) => serial));
    return codes.filter((code) => !saved.has(code));
  };
  const missing = missingIn(await loadedSavedItems());
  const alreadySaved = () => answer.tell({ text: "Already among your saved items.", kind: "ok" });
  if (!missing.length) return alreadySaved();

  const names = await bookmarkGeneratedTitles(missing);
  const items = missing.map((serial, at) => newBookmark({ serial, name: names[at] ?? "" }));
  let problem = "";
  const isSaved = await changeSavedItems(
    (list) => {
      // By now another click may have brought them.
      const still = new Set(missingIn(list));
      return addItems(items.filter(({ serial }) => still.has(serial)))(list);
    },
    "Bookmark added.",
    (reason) => {
      problem = reason;
      return reason;
    },
  );
  if (!isSaved) return answer.tell({ text: problem, kind: "bad" });
  const ids = new Set(items.map(({ id }) => id));
  const added = savedItems.bookmarks.filter(({ id }) => ids.has(id));
  if (!added.length) return alreadySaved();
  const details = added.length > 1 ? `×${added.length}` : added.map(({ name }) => name).join();
  answer.tell({ text: "Added:", details, kind: "ok" });
}
