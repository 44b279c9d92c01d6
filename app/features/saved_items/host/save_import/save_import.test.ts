import assert from "node:assert/strict";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { HostCallContext } from "../../../../host/operation_registry.ts";
import { decryptSave, encryptSave } from "../../../save_files/host/index.ts";
import type { SaveImportRequest } from "../../shared/save_import.ts";
import { bookmarksFilePath, readBookmarks, writeBookmarks } from "../serial_bookmarks_store.ts";
import { extract } from "./extract.ts";
import { saveImportHandlers } from "./save_import.ts";

const ACCOUNT = "76561190000000001";
const OTHER = "76561190000000002";
const folder = temporaryFolder();
const path = bookmarksFilePath(folder);
const page: HostCallContext = { sender: { id: 1 } };
const phone: HostCallContext = { mobile: true, sender: { id: "mobile:1" } };

const saveWith = (...codes: string[]) =>
  `state: {char_name: Zoë, inventory: {items: {backpack: [${codes.map((code) => `{serial: '${code}'}`)}]}}}`;

let chosen: string | undefined;
const { previewSaveItems, commitSaveItems } = saveImportHandlers(
  folder,
  async ({ bytes, account }) =>
    extract(new TextDecoder().decode(account ? decryptSave(bytes, account) : bytes)),
  async () => new Map([["@Uknown", "Thornwick"]]),
  { choosePath: async () => chosen, documentsFolder: async () => folder },
);

function choose(name: string, contents: string | Uint8Array): void {
  chosen = join(folder, name);
  writeFileSync(chosen, contents);
}
const toNew = (name: string): SaveImportRequest => ({ mode: "new", folder: name });
const stored = async () =>
  (await readBookmarks(path)).data.bookmarks.map(({ group, serial }) => `${group}: ${serial}`);

const time = "2026-01-02T03:04:05Z";
const item = (group: string, serial: string) => {
  return { id: serial, name: serial, group, serial, created_at: time, updated_at: time };
};

beforeEach(() =>
  writeBookmarks(path, { bookmarks: [item("Guns / Old", "@Ua"), item("Loot", "@Ub")], folders: ["Empty"] }),
);

test("what was previewed is imported, once", async () => {
  choose("1.yaml", saveWith("@Ua", "@Ux"));
  const summary = { name: "Zoë", level: "", suggestedFolder: "Zoë", backpack: 2, equipped: 0 };
  const names = ["Backpack item 1", "Backpack item 2"];
  assert.deepEqual(await previewSaveItems.page(page, {}), { ok: true, file: "1.yaml", ...summary, names });
  const commits = await Promise.all([toNew("Zoë"), toNew("Again")].map((to) => commitSaveItems(page, to)));
  const [first, second] = commits;
  assert.ok(first?.ok);
  assert.deepEqual([first.imported, first.skipped, first.destination], [2, 0, "Zoë"]);
  assert.deepEqual(first.data.folders, ["Empty", "Guns / Old", "Loot", "Zoë"]);
  const { id, created_at, updated_at, ...added } = first.data.bookmarks.at(-1) ?? item("", "");
  assert.match(id, /^bm_[\da-f-]{36}$/);
  const source = "Save import: Backpack";
  assert.deepEqual(added, { name: "Backpack item 2", group: "Zoë", serial: "@Ux", source });
  assert.deepEqual(second, { ok: false, message: "Preview a save before importing." });
  assert.deepEqual(await stored(), ["Guns / Old: @Ua", "Loot: @Ub", "Zoë: @Ua", "Zoë: @Ux"]);
});

test("items come under the names that are known for them, each under one of its own", async () => {
  choose("1.yaml", saveWith("@Uknown", "@Ux", "@Uknown"));
  const preview = await previewSaveItems.page(page, {});
  assert.deepEqual(preview.ok && preview.names, ["Thornwick", "Backpack item 2", "Thornwick"]);
  const { ok, ...reply } = await commitSaveItems(page, toNew("Zoë"));
  const added = ok && "data" in reply ? reply.data.bookmarks.slice(2).map(({ name }) => name) : [];
  assert.deepEqual(added, ["Thornwick", "Backpack item 2", "Thornwick (2)"]);
});

test("a folder is new or is there; who was refused may choose again", async () => {
  choose("1.yaml", saveWith("@Ua", "@Ux", "@Ub", "@Ux"));
  await previewSaveItems.page(page, {});
  const taken = "That folder already exists. Choose Add to existing folder or a different name.";
  const unusable = "Enter a folder name of 1–180 characters.";
  const refusals: [request: object, message: string][] = [
    [toNew("Loot"), taken],
    [toNew(" Guns/Old "), taken],
    [toNew("Empty"), taken],
    [toNew("All"), taken],
    [{ mode: "existing", folder: "Guns" }, "Choose an existing folder."],
    [{ folder: "Loot" }, "Choose a destination."],
    ...["", "a//b", "a/../b", "a".repeat(181)].map((name): [object, string] => [toNew(name), unusable]),
  ];
  for (const [request, message] of refusals) {
    assert.deepEqual(await commitSaveItems(page, request as SaveImportRequest), { ok: false, message });
  }
  assert.equal((await stored()).length, 2);

  const added = await commitSaveItems(page, { mode: "existing", folder: "Guns / Old", skipDuplicates: true });
  assert.deepEqual(added.ok && [added.imported, added.skipped], [2, 2]);
  assert.deepEqual((await stored()).slice(2), ["Guns / Old: @Ux", "Guns / Old: @Ub"]);
});

test("an encrypted save asks for its account, unless its path tells it or nothing would help", async () => {
  choose("1.SAV", encryptSave(saveWith("@Ux"), ACCOUNT));
  const answers: [request: object, answer: string][] = [
    [{}, "Enter the Steam or Epic account ID used by this save."],
    [{ retry: true, account: "me" }, "Enter the Steam or Epic account ID used by this save."],
    [{ retry: true, account: OTHER }, "Could not decode this save. Check its account ID."],
  ];
  for (const [request, message] of answers) {
    assert.deepEqual(await previewSaveItems.page(page, request), { ok: false, needsAccount: true, message });
  }
  assert.equal((await previewSaveItems.page(page, { retry: true, account: ` ${ACCOUNT} ` })).ok, true);
  await previewSaveItems.page(page, { retry: true, account: OTHER });
  assert.equal((await commitSaveItems(page, toNew("Zoë"))).ok, false);

  mkdirSync(join(folder, ACCOUNT));
  choose(join(ACCOUNT, "1.sav"), encryptSave(saveWith("@Ux"), ACCOUNT));
  assert.equal((await previewSaveItems.page(page, {})).ok, true);
  choose("2.sav", "the game's own");
  assert.deepEqual(await previewSaveItems.page(page, {}), {
    ok: false,
    message: "This build can't open the game's encrypted saves. Saves as text (.yaml) work.",
  });
});

test("a phone sends its file along, and has an import of its own", async () => {
  choose("1.yaml", saveWith("@Upage"));
  await previewSaveItems.page(page, {});
  const send = (name: string, text: string | Uint8Array, account = "") =>
    previewSaveItems.phone(phone, { account, file: { name, base64: Buffer.from(text).toString("base64") } });
  assert.deepEqual(await previewSaveItems.phone(phone, { retry: true }), {
    ok: false,
    message: "Choose a save file first.",
  });
  const refused = { ok: false, message: "Choose a valid save file up to 48 MB." };
  assert.deepEqual(await send("1.txt", saveWith("@Ux")), refused);
  const large = { name: "1.yaml", base64: "AAAA".repeat(16 * 1024 * 1024 + 1) };
  assert.deepEqual(await previewSaveItems.phone(phone, { file: large }), refused);
  assert.deepEqual(await previewSaveItems.phone(phone, {}), refused);
  const reply = await send(`../${ACCOUNT}/1.SAV`, encryptSave(saveWith("@Uphone"), ACCOUNT));
  assert.equal(!reply.ok && reply.needsAccount, true);
  const read = await previewSaveItems.phone(phone, { retry: true, account: ACCOUNT });
  assert.equal(read.ok && read.file, "1.SAV");

  await commitSaveItems(phone, toNew("Phone"));
  await commitSaveItems(page, toNew("Page"));
  assert.deepEqual((await stored()).slice(2), ["Phone: @Uphone", "Page: @Upage"]);
});

test("nothing is added to a list that could not be read in full", async () => {
  choose("1.yaml", saveWith("@Ux"));
  await previewSaveItems.page(page, {});
  writeFileSync(path, "{ damaged");
  assert.deepEqual(await commitSaveItems(page, toNew("Zoë")), {
    ok: false,
    message: "Existing bookmarks need review. Nothing was changed.",
  });
  await writeBookmarks(path, { bookmarks: [] });
  assert.equal((await commitSaveItems(page, toNew("Zoë"))).ok, true);
});

test("a cancelled choice changes nothing", async () => {
  choose("1.yaml", saveWith("@Ux"));
  await previewSaveItems.page(page, {});
  chosen = undefined;
  assert.deepEqual(await previewSaveItems.page(page, {}), { ok: false, canceled: true });
  assert.equal((await commitSaveItems(page, toNew("Zoë"))).ok, true);
});
