import assert from "node:assert/strict";
import { mkdirSync, renameSync, rmdirSync, rmSync, writeFileSync } from "node:fs";
import { beforeEach, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { HostCallContext } from "../../../host/operation_registry.ts";
import type { ItemOrId, SerialBookmark } from "../shared/saved_items.ts";
import { bookmarksFilePath, bookmarksOperations, readBookmarks, writeBookmarks } from "./index.ts";
import { savedItemsHandlers } from "./saved_items_operations.ts";

const folder = temporaryFolder();
const path = bookmarksFilePath(folder);
const handlers = savedItemsHandlers(folder, async () => new Map());

const item = (id: string, group = "Default"): SerialBookmark => ({
  id,
  name: id,
  group,
  serial: `@U${id}`,
  created_at: "2026-01-02T03:04:05Z",
  updated_at: "2026-01-02T03:04:05Z",
});

/** Holds the whole list, as the page and the phone do: it takes over what it loads, and what a save replies. */
function createCaller(context: HostCallContext) {
  const caller = {
    bookmarks: [] as SerialBookmark[],
    folders: [] as string[],
    ids: () => caller.bookmarks.map((row) => row.id).join(" "),
    async load() {
      const reply = await handlers.loadSerialBookmarks(context);
      Object.assign(caller, reply.data);
      return reply.ok;
    },
    look: () => handlers.loadSerialBookmarks(context, { readOnly: true }),
    async save() {
      const { bookmarks, folders } = caller;
      const reply = await handlers.saveSerialBookmarks(context, { version: 1, bookmarks, folders });
      if (reply.ok) Object.assign(caller, reply.data);
      return reply.ok;
    },
    async import(row: SerialBookmark) {
      const reply = await bookmarksOperations(folder).change(context, (stored) => ({
        ...stored,
        bookmarks: [...stored.bookmarks, row],
      }));
      if (reply.ok) Object.assign(caller, reply.data);
    },
    add(row: SerialBookmark) {
      caller.bookmarks = [...caller.bookmarks, row];
      return caller.save();
    },
    remove(gone: string) {
      caller.bookmarks = caller.bookmarks.filter((row) => row.id !== gone);
      return caller.save();
    },
  };
  return caller;
}

const stored = async () => (await readBookmarks(path)).data.bookmarks.map(({ id }) => id).join(" ");

let callers = 0;
let page: ReturnType<typeof createCaller>;
let phone: ReturnType<typeof createCaller>;

beforeEach(async () => {
  await writeBookmarks(path, { bookmarks: [item("a"), item("b")], folders: ["Default"] });
  page = createCaller({ sender: { id: ++callers } });
  phone = createCaller({ mobile: true, sender: { id: `mobile:${callers}` } });
  await page.load();
  await phone.load();
});

test("a save keeps what others added since, with its folders, until the caller deletes it", async () => {
  phone.folders = [...phone.folders, "Empty"];
  await phone.add(item("news", "Loot"));
  await page.add(item("own"));
  assert.equal(page.ids(), "a b own news");
  assert.deepEqual(page.folders, ["Default", "Empty", "Loot"]);

  await page.remove("news");
  await page.remove("a");
  page.folders = ["Default"];
  await page.save();
  assert.equal(await stored(), "b own");
  assert.deepEqual((await readBookmarks(path)).data.folders, ["Default"]);
});

test("what somebody else has deleted or changed stays so, unless the caller has changed it as well", async () => {
  const rename = (caller: typeof page, id: string, name: string) => {
    caller.bookmarks = caller.bookmarks.map((row) => (row.id === id ? { ...row, name } : row));
    return caller.save();
  };
  const names = async () => (await readBookmarks(path)).data.bookmarks.map(({ name }) => name).join(" ");
  await phone.remove("a");
  await rename(phone, "b", "Bee");
  await page.add(item("own"));
  assert.equal(await names(), "Bee own");
  assert.equal(page.ids(), "b own");

  await rename(phone, "b", "Bumblebee");
  await page.remove("own");
  await rename(page, "b", "Hornet");
  await phone.save();
  assert.equal(await names(), "Hornet");
});

test("an item that comes with the id of another one is kept beside it", async () => {
  await phone.add({ ...item("a"), serial: "@Utwin" });
  const { bookmarks } = (await readBookmarks(path)).data;
  assert.deepEqual(
    bookmarks.map(({ id, serial }) => `${id} ${serial}`),
    ["a @Ua", "b @Ub", "a_2 @Utwin"],
  );
});

test("where the file was lost, a caller's copy is stored whole", async () => {
  writeFileSync(path, "{ damaged");
  await page.save();
  assert.equal(await stored(), "a b");
  rmSync(path);
  await phone.save();
  assert.equal(await stored(), "a b");
});

test("saves that overtake their replies neither lose news nor bring back what was deleted", async () => {
  await phone.add(item("news"));
  const saves = [page.add(item("own")), page.add(item("more")), page.remove("own")];
  await Promise.all(saves);
  assert.equal(await stored(), "a b more news");
  assert.equal(page.ids(), "a b more news");
});

test("what the caller takes back before it is written is as it was", async () => {
  const { bookmarks } = page;
  const saves = [page.save(), page.remove("b")];
  page.bookmarks = bookmarks.map((row) => ({ ...row, name: "renamed" }));
  saves.push(page.save());
  page.bookmarks = bookmarks;
  saves.push(page.save());
  assert.deepEqual(await Promise.all(saves), [true, true, true, true]);
  assert.deepEqual((await readBookmarks(path)).data.bookmarks, bookmarks);
});

test("what the caller has just heard of and deleted does not come back, though another save still waits", async () => {
  await phone.add(item("news"));
  const first = page.add(item("own"));
  const second = page.add(item("more"));
  await first;
  assert.equal(page.ids(), "a b own news");
  page.bookmarks = ["a", "b", "own", "more"].map((id) => item(id));
  await Promise.all([second, page.save()]);
  assert.equal(await stored(), "a b own more");
});

test("only a list that the caller takes over counts as known to it", async () => {
  await phone.add(item("news"));
  await page.look();
  await page.save();
  assert.equal(await stored(), "a b news");

  await page.import(item("imported"));
  await phone.save();
  assert.equal(phone.ids(), "a b news imported");
  await page.remove("imported");
  assert.equal(await stored(), "a b news");
});

test("after a failure the next save deletes what its sender has deleted, and nothing else", async () => {
  await phone.add(item("news"));
  const aside = `${path}.aside`;
  renameSync(path, aside);
  mkdirSync(path);
  assert.equal(await page.remove("a"), false);
  assert.equal(await phone.load(), false);
  rmdirSync(path);
  renameSync(aside, path);

  await page.save();
  assert.equal(await stored(), "b news");
  assert.equal(phone.ids(), "");
  await phone.add(item("own"));
  assert.equal(await stored(), "own b news");
});

test("a list from before the application's last start is not saved until it is loaded again", async () => {
  const early = createCaller({ mobile: true, sender: { id: "mobile:early" } });
  early.bookmarks = [item("a"), item("deleted")];
  assert.equal(await early.save(), false);
  // What is sent before the list has come is still the old one.
  assert.deepEqual(await Promise.all([early.load(), early.add(item("own"))]), [true, false]);
  assert.equal(await stored(), "a b");

  assert.equal(await early.add(item("own")), true);
  assert.equal(await stored(), "a b own");
});

test("the page sends and gets only what is new, and nothing is deleted that the host does not know", async () => {
  const context = { sender: { id: callers } };
  const save = async (...bookmarks: ItemOrId[]) =>
    handlers.saveShortBookmarks(context, { bookmarks, folders: ["Default"] });
  await phone.add(item("news"));
  const reply = await save("b", { ...item("a"), name: " New  name " }, item("own"));
  assert.deepEqual(reply.ok && reply.data.bookmarks, [
    "b",
    { ...item("a"), name: "New name" },
    item("own"),
    item("news"),
  ]);
  assert.deepEqual(await save("b", "a", "own", "news"), {
    ok: true,
    warnings: [],
    data: { bookmarks: ["b", "a", "own", "news"], folders: ["Default"] },
  });
  await assert.rejects(save("b", "never heard of"), /loaded again/);
  assert.equal(await stored(), "b a own news");
});
