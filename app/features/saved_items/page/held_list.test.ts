import assert from "node:assert/strict";
import { beforeEach, mock, test } from "node:test";
import { createKnownItems } from "../shared/known_items.ts";
import type { SerialBookmark, SerialBookmarksFile, ShortList } from "../shared/saved_items.ts";
import { changeSavedItems, changeSavedItemsInHost, loadSerialBookmarks, savedItems } from "./held_list.ts";
import { addFolder, addItems, bringBack, deleteItems, moveItems, replaceItem } from "./list_changes.ts";
import { newBookmark } from "./saved_list.ts";

const item = (id: string): SerialBookmark => ({ ...newBookmark({ serial: `@U${id}`, name: id }), id });

let file: SerialBookmarksFile;
/** What goes wrong with the next requests for it. */
const problems: string[] = [];
const known = createKnownItems();
const host = {
  async loadSerialBookmarks() {
    const message = problems.shift() ?? "";
    known.learn(file.bookmarks);
    return { ok: !message, data: file, warnings: [], message };
  },
  async saveShortBookmarks({ bookmarks, folders }: ShortList) {
    const message = problems.shift();
    if (message) return { ok: false, message };
    file = structuredClone({ version: 1, bookmarks: known.complete(bookmarks), folders: [...folders] });
    const data = { bookmarks: known.shorten(file.bookmarks), folders };
    known.learn(file.bookmarks);
    return { ok: true, data, warnings: [] };
  },
};
Object.assign(globalThis, { window: globalThis, zorv: host });
globalThis.dispatchEvent = () => true;

const idsOf = (items: readonly SerialBookmark[]) => items.map(({ id }) => id).join(" ");
const stored = () => idsOf(file.bookmarks);
const shown = () => idsOf(savedItems.bookmarks);

beforeEach(async () => {
  file = { version: 1, bookmarks: [item("a"), item("b")], folders: [] };
  await loadSerialBookmarks();
});

test("changes that overlap all hold, and are seen at once", async () => {
  const [a] = file.bookmarks;
  assert.ok(a);
  const changes = [
    changeSavedItems(addItems([item("c")]), ""),
    changeSavedItems(deleteItems([a]), ""),
    changeSavedItemsInHost(async () => {
      file = { ...file, bookmarks: [...file.bookmarks, item("imported")] };
      return { ok: true, data: file, warnings: [] };
    }),
    changeSavedItems(addItems([item("d")]), ""),
  ];
  assert.equal(shown(), "b c d");
  await Promise.all(changes);
  assert.equal(stored(), "b c imported d");
  assert.equal(shown(), stored());
});

test("a change that can't be saved is taken back, and nothing else with it", async () => {
  problems.push("The disk is full.");
  const changes = ["c", "d"].map((id) => changeSavedItems(addItems([item(id)]), ""));
  assert.deepEqual(await Promise.all(changes), [false, true]);
  assert.equal(shown(), "a b d");
  assert.equal(stored(), "a b d");
});

test("a list that could not be read is not written over, and is read before the next change", async () => {
  problems.push("EACCES", "EACCES");
  await loadSerialBookmarks();
  assert.match(savedItems.bookmarkLoadProblem, /EACCES/);
  assert.equal(await changeSavedItems(addItems([item("c")]), ""), false);
  assert.equal(stored(), "a b");
  assert.equal(await changeSavedItems(addItems([item("d")]), ""), true);
  assert.equal(stored(), "a b d");
});

test("a change does the same to a list that has been changed elsewhere meanwhile", () => {
  const [a, b] = file.bookmarks;
  assert.ok(a && b);
  const list = { bookmarks: [a], folders: ["Old"] };
  assert.deepEqual(moveItems([{ ...b, group: "New" }])(list), { bookmarks: [a], folders: ["Old", "New"] });
  assert.deepEqual(addFolder("Old")(list).folders, ["Old"]);
  assert.equal(idsOf(replaceItem(b)(list).bookmarks), "a b");
  const renamed = { bookmarks: [{ ...b, name: "New" }], folders: [] };
  const undo = bringBack({ bookmarks: [a, b], folders: ["Old"] }, { bookmarks: [b], folders: [] });
  assert.deepEqual(undo(renamed), { bookmarks: [a, ...renamed.bookmarks], folders: ["Old"] });
});

test("a reply that is lost on its way loses nothing that came with it", async () => {
  const { saveShortBookmarks } = host;
  const lost = mock.method(host, "saveShortBookmarks", async (list: ShortList) => {
    // The phone has added one as well.
    await saveShortBookmarks({ ...list, bookmarks: [...list.bookmarks, item("phone")] });
    throw new Error("Connection lost");
  });
  assert.equal(await changeSavedItems(addItems([item("c")]), ""), false);
  lost.mock.restore();
  assert.equal(shown(), "a b c phone");
  assert.equal(await changeSavedItems(addItems([item("d")]), ""), true);
  assert.equal(stored(), "a b c phone d");

  const request = changeSavedItemsInHost(async () => {
    file = { ...file, bookmarks: [...file.bookmarks, item("imported")] };
    throw new Error("Connection lost");
  });
  await assert.rejects(request, /Connection lost/);
  assert.equal(await changeSavedItems(addItems([item("e")]), ""), true);
  assert.equal(stored(), "a b c phone d imported e");
});
