import assert from "node:assert/strict";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { dirname, join, resolve } from "node:path";
import { beforeEach, test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { FileDialog } from "../../../../desktop/system/file_dialogs.ts";
import type { HostCallContext } from "../../../../host/operation_registry.ts";
import { decryptSave, encryptSave } from "../../../save_files/host/index.ts";
import type { TarvEditorPrefs } from "../../shared/editor_files.ts";
import { type RunSaveJob, saveJobs } from "../saves/save_jobs.ts";
import { editorFileHandlers } from "./editor_files.ts";
import { normalizePrefsPayload, PREFS_FILENAME } from "./tarv_editor_prefs_store.ts";

const ACCOUNT = "76561190000000001";
const page: HostCallContext = { sender: { id: 1 } };
const phone: HostCallContext = { mobile: true, sender: { id: "mobile:1" } };

const home = temporaryFolder();
const saves = join(home, "My Games/Bl4/Saved/SaveGames", ACCOUNT, "Profiles/client");
const save = join(saves, "1.sav");
const other = join(home, "other.sav");
mkdirSync(saves, { recursive: true });

let profile = "";
let chosen: string | undefined;
let asked: FileDialog | undefined;
let files: ReturnType<typeof editorFileHandlers>;
let number = 0;
const runSaveJob: RunSaveJob = async (name, ...args) =>
  (saveJobs[name] as (...args: unknown[]) => never)(...args);

beforeEach(() => {
  profile = join(home, `profile ${++number}`);
  mkdirSync(profile);
  files = editorFileHandlers(profile, runSaveJob, {
    async choosePath(dialog) {
      asked = dialog;
      return chosen;
    },
    documentsFolder: async () => home,
  });
  writeFileSync(save, "old");
  writeFileSync(other, "other");
});

const base64 = (text: string) => Buffer.from(text).toString("base64");
const prefsFile = () => join(profile, PREFS_FILENAME);
const stored = (): TarvEditorPrefs => JSON.parse(readFileSync(prefsFile(), "utf8"));

test("a save is opened, found again and written over, and the one before it can be had back", async () => {
  chosen = save;
  const opened = await files.tarvEditorOpenFile(page);
  assert.ok(opened.ok);
  assert.deepEqual([opened.name, opened.steamId, atob(opened.base64)], ["1.sav", ACCOUNT, "old"]);
  assert.equal(asked?.folder, dirname(dirname(dirname(saves))));
  await files.tarvEditorOpenFile(page);
  assert.equal(asked?.folder, saves);

  const again = await files.tarvEditorReopenFile.page(page);
  assert.ok(again.ok);
  assert.deepEqual([again.path, again.prefs], [save, undefined]);

  const over = { overwrite: true, overwritePath: save };
  const playedAt = new Date("2026-01-31T18:00:00.000Z");
  utimesSync(save, playedAt, playedAt);
  for (const text of ["new", "newest"]) {
    const written = await files.tarvEditorSaveFile.page(page, { ...over, base64: base64(text) });
    assert.ok(written.ok);
    assert.deepEqual([written.path, written.prefs.lastSaveFile], [save, save]);
  }
  assert.equal(readFileSync(save, "utf8"), "newest");
  assert.deepEqual(readdirSync(saves), ["1.sav"]);

  const earlier = await files.tarvEditorEarlierSaves(page, save);
  assert.ok(earlier.ok);
  assert.equal(earlier.saves.length, 2);
  assert.equal(earlier.saves[1]?.savedAt, playedAt.toISOString());
  assert.equal((await files.tarvEditorPutSaveBack(page, save, "../../1.sav")).ok, false);
  assert.deepEqual(await files.tarvEditorPutSaveBack(page, save, earlier.saves[1]?.id ?? ""), { ok: true });
  assert.equal(readFileSync(save, "utf8"), "old");
  const all = await files.tarvEditorEarlierSaves(page, save);
  assert.ok(all.ok);
  assert.equal(all.saves.length, 3, "what it replaced is kept as well");
  await files.tarvEditorPutSaveBack(page, save, all.saves[0]?.id ?? "");
  assert.equal(readFileSync(save, "utf8"), "newest");
  assert.deepEqual(await files.tarvEditorEarlierSaves(page, save), all, "once is enough for each");
});

test("a save is as private as it was, also where it is kept, and a write-protected one stays untouched", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const request = { overwrite: true, overwritePath: save, base64: base64("new") };
  chmodSync(save, 0o444);
  const refused = await files.tarvEditorSaveFile.page(page, request);
  assert.match(refused.ok ? "" : (refused.message ?? ""), /1\.sav is write-protected\. Allow changes/);
  assert.deepEqual(await files.tarvEditorEarlierSaves(page, save), { ok: true, saves: [] });

  chmodSync(save, 0o600);
  const { mode } = statSync(save);
  assert.equal((await files.tarvEditorSaveFile.page(page, request)).ok, true);
  const earlier = await files.tarvEditorEarlierSaves(page, save);
  const [kept] = readdirSync(join(profile, "editor-saves"), { recursive: true, encoding: "utf8" }).filter(
    (name) => name.endsWith(".sav"),
  );
  assert.equal(statSync(join(profile, "editor-saves", kept ?? "")).mode, mode);
  rmSync(save);
  await files.tarvEditorPutSaveBack(page, save, (earlier.ok && earlier.saves[0]?.id) || "");
  assert.deepEqual([readFileSync(save, "utf8"), statSync(save).mode], ["old", mode]);
});

test("what can't be a whole save is not written", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const cases: [data: string, message: RegExp][] = [
    ["", /^No file data to write\.$/],
    ["b2x*ZA==", /^Could not decode file data: /],
    [" ", /^Encrypted data is empty\.$/],
  ];
  const request = { overwrite: true, overwritePath: save };
  for (const [data, message] of cases) {
    const reply = await files.tarvEditorSaveFile.page(page, { ...request, base64: data });
    assert.match(reply.ok ? "" : (reply.message ?? ""), message);
  }
  const large = await files.tarvEditorSaveFile.page(page, {
    ...request,
    base64: Buffer.alloc(48 * 1024 * 1024 + 1).toString("base64"),
  });
  assert.match(large.ok ? "" : (large.message ?? ""), /larger than the 48 MB editor limit/);
  assert.equal(readFileSync(save, "utf8"), "old");

  // Where the one before it can't be kept, it stays.
  writeFileSync(join(profile, "editor-saves"), "");
  const unkept = await files.tarvEditorSaveFile.page(page, { ...request, base64: base64("new") });
  assert.match(unkept.ok ? "" : (unkept.message ?? ""), /^Could not write file: /);
  assert.equal(readFileSync(save, "utf8"), "old");
});

test("what the game could not load does not take the place of its own save", async () => {
  chosen = save;
  const sealed = Buffer.from(encryptSave("state:\n", ACCOUNT)).toString("base64");
  await files.tarvEditorOpenFile(page);
  await files.tarvEditorReopenFile.phone(phone);
  const replies = [
    await files.tarvEditorSaveFile.page(page, { base64: sealed }),
    await files.tarvEditorSaveFile.phone(phone, { overwrite: true, overwritePath: save, base64: sealed }),
  ];
  assert.equal(readFileSync(save, "utf8"), "old");
  for (const reply of replies) {
    assert.match(
      reply.ok ? "" : (reply.message ?? ""),
      /The game can't load the saves that this build makes/,
    );
  }
});

test("a save that was damaged can be had back as it was", async () => {
  const [first = "", second = ""] = ["first", "second"].map((text) =>
    Buffer.from(encryptSave(text, ACCOUNT)).toString("base64"),
  );
  chosen = join(saves, "9.sav");
  for (const base64 of [first, second]) await files.tarvEditorSaveFile.page(page, { base64 });
  writeFileSync(chosen, Buffer.alloc(100));
  const earlier = await files.tarvEditorEarlierSaves(page, chosen);
  const id = (earlier.ok && earlier.saves[0]?.id) || "";
  assert.deepEqual(await files.tarvEditorPutSaveBack(page, chosen, id), { ok: true });
  assert.equal(readFileSync(chosen, "base64"), first);
  rmSync(chosen);
});

test("a copy in the folder of another account opens for that one", async () => {
  const epic = "0123456789abcdef0123456789abcdef";
  const base64 = Buffer.from(encryptSave("state:\n", ACCOUNT)).toString("base64");
  const brought = join(home, "SaveGames", epic, "1.sav");
  mkdirSync(dirname(brought), { recursive: true });
  writeFileSync(brought, base64, "base64");
  chosen = brought;
  await files.tarvEditorOpenFile(page);
  for (const [place, owner] of [
    // The player has put it there himself, and chooses its own place.
    [brought, epic],
    [join(home, "SaveGames", epic, "copy.sav"), epic],
    [join(home, "copy.sav"), ACCOUNT],
  ] as const) {
    chosen = place;
    const request = { overwritePath: brought, base64, account: ACCOUNT };
    const written = await files.tarvEditorSaveFile.page(page, request);
    assert.equal(Buffer.from(decryptSave(readFileSync(chosen), owner)).toString(), "state:\n");
    const sealed = owner === epic && { base64: readFileSync(chosen, "base64"), account: epic };
    assert.deepEqual(written.ok && (written.sealed ?? false), sealed);
  }
});

test("a save without a place gets one from the player", async () => {
  chosen = join(saves, "new", "3.sav");
  const request = { suggestedName: "C:\\somewhere\\1.sav", base64: base64("new") };
  const written = await files.tarvEditorSaveFile.page(page, request);
  assert.deepEqual([asked?.ask, asked?.name], ["save", "1.sav"]);
  assert.equal(written.ok && written.prefs.steamId, ACCOUNT);
  assert.equal(readFileSync(chosen, "utf8"), "new");
  for (const [suggestedName, name] of [
    ["1.sav", "1.yaml"],
    ["1.yaml", "1.sav"],
    ["1.sav", "1"],
  ] as const) {
    chosen = join(saves, "new", name);
    const other = await files.tarvEditorSaveFile.page(page, { ...request, suggestedName });
    assert.match(other.ok ? "" : (other.message ?? ""), /^Choose a name that ends in \.(sav|yaml)\.$/);
  }
  assert.deepEqual(readdirSync(join(saves, "new")), ["3.sav"]);
  chosen = undefined;
  const left = await files.tarvEditorSaveFile.page(page, request);
  assert.deepEqual(left, { ok: false, canceled: true, message: "Save cancelled." });
});

test("a profile that is written stays the profile, and the last save the last save", async () => {
  const profileFile = join(saves, "profile.sav");
  writeFileSync(profileFile, "all characters");
  chosen = save;
  await files.tarvEditorOpenFile(page);
  chosen = profileFile;
  await files.tarvEditorOpenFile(page, "profile");
  const request = { overwrite: true, overwritePath: profileFile, base64: base64("new") };
  await files.tarvEditorSaveFile.page(page, request);
  const { lastSaveFile, lastProfileFile } = stored();
  assert.deepEqual([lastSaveFile, lastProfileFile], [save, profileFile]);

  chosen = join(saves, "copy.sav");
  await files.tarvEditorSaveFile.page(page, { kind: "profile", base64: base64("copy") });
  assert.deepEqual([stored().lastSaveFile, stored().lastProfileFile], [save, chosen]);
});

test("page and phone change the same save at the same time, and neither undoes what the other has done", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const ROUNDS = 20;
  async function work(who: "page" | "phone", context: HostCallContext): Promise<void> {
    for (let round = 0; round < ROUNDS; ) {
      const opened = await files.tarvEditorReopenFile[who](context);
      assert.ok(opened.ok);
      const data = base64(`${atob(opened.base64)},${who}${round}`);
      const request = { overwrite: true, overwritePath: save, base64: data };
      const written = await files.tarvEditorSaveFile[who](context, request);
      if (written.ok) round++;
      else assert.match(written.message ?? "", /a phone has just changed it|may have been changed meanwhile/);
      await files.saveTarvEditorPrefs[who](context, { steamId: ACCOUNT });
    }
  }
  await Promise.all([work("page", page), work("phone", phone)]);
  const expected = ["page", "phone"].flatMap((who) =>
    Array.from({ length: ROUNDS }, (_, at) => `${who}${at}`),
  );
  assert.deepEqual(readFileSync(save, "utf8").split(",").sort(), ["old", ...expected].sort());
  assert.equal(stored().lastSaveFile, save);
});

test("a phone that has opened a save before the application's last start does not undo what is new in it", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const request = { overwrite: true, overwritePath: save, base64: base64("older") };
  const written = async () => (await files.tarvEditorSaveFile.phone(phone, request)).ok;

  assert.equal(await written(), false);
  assert.equal(readFileSync(save, "utf8"), "old");
  // Something keeps it from being read.
  rmSync(save);
  mkdirSync(save);
  assert.equal((await files.tarvEditorReopenFile.phone(phone)).ok, false);
  rmdirSync(save);
  writeFileSync(save, "new");
  assert.equal(await written(), false);
  assert.equal((await files.tarvEditorReopenFile.phone(phone)).ok, true);
  assert.equal(await written(), true);
});

test("what the game has saved since a save was opened is not undone", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  await files.tarvEditorReopenFile.phone(phone);
  writeFileSync(save, "played on");
  const request = { overwrite: true, overwritePath: save, base64: base64("new") };
  assert.equal((await files.tarvEditorSaveFile.page(page, request)).ok, false);
  assert.equal((await files.tarvEditorSaveFile.phone(phone, request)).ok, false);
  assert.equal(readFileSync(save, "utf8"), "played on");
  await files.tarvEditorReopenFile.phone(phone);
  assert.equal((await files.tarvEditorSaveFile.phone(phone, request)).ok, true);
});

test("the publisher's editor writes over what the game has saved once the player has been told or asked", async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const request = { overwritePath: save, base64: base64("edited") };
  writeFileSync(save, "played on");
  assert.equal((await files.tarvEditorSaveFile.page(page, { ...request, overwrite: true })).ok, false);
  assert.equal((await files.tarvEditorSaveFile.page(page, { ...request, overwrite: true })).ok, true);

  writeFileSync(save, "played on and on");
  // The system's dialog asks about the file there.
  assert.equal((await files.tarvEditorSaveFile.page(page, request)).ok, true);
  assert.equal(readFileSync(save, "utf8"), "edited");
  const earlier = await files.tarvEditorEarlierSaves(page, save);
  assert.equal(earlier.ok && earlier.saves.length, 2, "what the game has saved is kept");
});

test("what the game has saved is not undone by a copy either that leads to the save's own place", {
  skip: notOnWindows.links,
}, async () => {
  chosen = save;
  await files.tarvEditorOpenFile(page);
  writeFileSync(save, "played on");
  chosen = join(home, "link.sav");
  symlinkSync(save, chosen);
  const request = { overwritePath: save, base64: base64("new"), account: ACCOUNT };
  assert.equal((await files.tarvEditorSaveFile.page(page, request)).ok, false);
  assert.equal(readFileSync(save, "utf8"), "played on");
});

const outside = { message: "Choose a file inside a listed PC save folder" };
const writeFromPhone = async (overwritePath: string) =>
  files.tarvEditorSaveFile.phone(phone, { overwrite: true, overwritePath, base64: base64("new") });

test("a link in a save folder leads a phone nowhere else", { skip: notOnWindows.links }, async () => {
  const link = join(saves, "link.sav");
  symlinkSync(other, link);
  await assert.rejects(writeFromPhone(link), outside);
  assert.equal(readFileSync(other, "utf8"), "other");
});

test("a phone reaches saves in their folders alone", async () => {
  for (const path of [other, join(saves, "../../../../../../../other.sav")]) {
    await assert.rejects(writeFromPhone(path), outside);
  }
  await assert.rejects(writeFromPhone(join(saves, "9.sav")), { code: "ENOENT" });
  assert.equal(readFileSync(other, "utf8"), "other");
  chosen = save;
  await files.tarvEditorOpenFile(phone);
  assert.equal((await writeFromPhone(save)).ok, true);
  const program = join(saves, "setup.exe");
  writeFileSync(program, "program");
  assert.equal((await writeFromPhone(program)).ok, false);
  assert.equal(readFileSync(program, "utf8"), "program");
  const script = join(saves, "new.bat");
  const request = { overwrite: true, overwritePath: script, base64: base64("new") };
  assert.equal((await files.tarvEditorSaveFile.page(page, request)).ok, false, "nor does the editor's page");
  assert.equal(existsSync(script), false);

  await files.saveTarvEditorPrefs.page(page, { lastSaveFile: other, lastSaveFolder: saves });
  // The player has opened it from there.
  assert.equal((await files.tarvEditorReopenFile.phone(phone)).ok, true);
});

test("a phone changes the account, and no path of this computer", async () => {
  await files.saveTarvEditorPrefs.page(page, { steamId: "1", lastSaveFile: save });
  const cases: [sent: object, outcome: string | RegExp][] = [
    [{ steamId: "abc" }, /^Enter a valid Steam or Epic account ID$/],
    [{ steamId: Number(ACCOUNT) }, /^Enter a valid/],
    [{ lastSaveFolder: home }, /^Choose PC folders on the desktop/],
    [{ steamId: ACCOUNT, last_save_file: other }, /^Choose PC folders on the desktop/],
    [{}, "1"],
    [{ steamId: ` ${ACCOUNT}`, lastSaveFolder: saves, more: 1 }, ACCOUNT],
    [{ steam_id: "" }, ""],
  ];
  for (const [sent, outcome] of cases) {
    const before = readFileSync(prefsFile(), "utf8");
    const reply = await files.saveTarvEditorPrefs.phone(phone, sent);
    if (typeof outcome === "string") assert.equal(reply.ok && reply.data.steamId, outcome);
    else assert.match(reply.ok ? "" : reply.message, outcome);
    const isWritten = "steamId" in sent || "steam_id" in sent;
    if (!reply.ok || !isWritten) assert.equal(readFileSync(prefsFile(), "utf8"), before);
  }
  assert.equal(stored().lastSaveFile, save);
});

test("what a phone sends back as it was told counts as stored, whatever the computer has opened since", async () => {
  await files.saveTarvEditorPrefs.page(page, { steamId: "typed", lastSaveFile: other });
  const { data: told } = await files.loadTarvEditorPrefs(phone);
  chosen = save;
  await files.tarvEditorOpenFile(page);
  const kept = await files.saveTarvEditorPrefs.phone(phone, told);
  assert.deepEqual(kept.ok && [kept.data.lastSaveFile, kept.data.steamId], [save, ACCOUNT]);

  const opened = await files.tarvEditorOpenFile(phone);
  chosen = other;
  await files.tarvEditorOpenFile(page);
  const account = ACCOUNT.replace(/1$/, "2");
  const changed = await files.saveTarvEditorPrefs.phone(phone, {
    ...(opened.ok && opened.prefs),
    steamId: account,
  });
  assert.deepEqual([changed.ok, stored().lastSaveFile, stored().steamId], [true, other, account]);
  // By now it has been told of the other one.
  assert.equal((await files.saveTarvEditorPrefs.phone(phone, { lastSaveFile: save })).ok, false);
});

test("preferences that can't be read are not taken for empty ones", async () => {
  writeFileSync(prefsFile(), "{ broken");
  const read = await files.loadTarvEditorPrefs(page);
  assert.match(read.message ?? "", /^Failed to read Tarv Editor prefs: /);
  const refused = await files.saveTarvEditorPrefs.phone(phone, { steamId: ACCOUNT });
  assert.deepEqual(refused, { ok: false, message: "Could not verify desktop file preferences" });
  assert.equal(readFileSync(prefsFile(), "utf8"), "{ broken");

  assert.equal((await files.saveTarvEditorPrefs.page(page, { steamId: ACCOUNT })).ok, true);
  const aside = readdirSync(profile).find((name) => name.includes("malformed")) ?? "";
  assert.equal(readFileSync(join(profile, aside), "utf8"), "{ broken");
});

test("older names of fields fill only what is empty, and a file tells its folder", () => {
  const now = new Date("2026-12-23T01:02:03Z");
  const long = resolve(`/${"long/".repeat(100)}`);
  const { data } = normalizePrefsPayload(
    {
      steam_id: " 7656 119 ",
      last_save_file: "/saves/1.sav",
      lastProfileFile: "/profiles/profile.sav",
      last_profile_file: "/other.sav",
      lastLegitFolder: long,
      more: 1,
    },
    now,
  );
  const { lastLegitFolder, ...rest } = data;
  // Cut, it would be another one.
  assert.equal(lastLegitFolder, long);
  assert.deepEqual(rest, {
    version: 1,
    steamId: "7656119",
    sdkModsPath: "",
    updated_at: now.toISOString(),
    lastSaveFile: resolve("/saves/1.sav"),
    lastSaveFolder: resolve("/saves"),
    lastExportFolder: resolve("/saves"),
    lastProfileFile: resolve("/profiles/profile.sav"),
    lastProfileFolder: resolve("/profiles"),
  });
});
