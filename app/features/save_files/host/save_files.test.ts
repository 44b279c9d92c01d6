import assert from "node:assert/strict";
import { mkdirSync, truncateSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join, relative } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { readSaveFilePayload } from "./read_save_file.ts";
import { bl4ClientSaveFolderCandidates, firstExistingPath, steamIdFromSavePath } from "./save_paths.ts";

const folder = temporaryFolder();
const STEAM = "76561190000000001";
const EPIC = "0123456789abcdef0123456789ABCDEF";

test("the path of a save tells whose it is", () => {
  const cases: [path: string, id: string][] = [
    [`C:\\My Games\\SaveGames\\${EPIC}\\Profiles\\client\\1.sav`, EPIC],
    [`/home/ann/savegames/${STEAM}/1.sav`, STEAM],
    [`/backup/${STEAM}/SaveGames/old/1.sav`, STEAM],
    [`/backup/${STEAM}/1.sav`, STEAM],
    [`/backup/${EPIC}/1.sav`, ""],
    [`/backup/${STEAM}0/1.sav`, ""],
    ["/SaveGames", ""],
    ["", ""],
  ];
  for (const [path, id] of cases) assert.equal(steamIdFromSavePath(path), id, path);
});

test("saves are looked for where the account has them, and else one folder above", async () => {
  const [own = "", all = ""] = bl4ClientSaveFolderCandidates(folder, STEAM);
  assert.equal(await firstExistingPath([own, all]), "");
  mkdirSync(all, { recursive: true });
  assert.equal(await firstExistingPath(["", own, all]), all);
  mkdirSync(own, { recursive: true });
  assert.equal(await firstExistingPath([own, all]), own);
  assert.equal(own, join(folder, "My Games/Borderlands 4/Saved/SaveGames", STEAM, "Profiles/client"));
});

test("a save is read whole, or says why not", async () => {
  const path = (name: string) => join(folder, name);
  for (const name of ["1.SAV", "largest.yaml", "larger.yaml", "other.json"])
    writeFileSync(path(name), "a: 1");
  truncateSync(path("largest.yaml"), 48 * 1024 * 1024);
  truncateSync(path("larger.yaml"), 48 * 1024 * 1024 + 1);
  mkdirSync(path("folder.sav"));

  const save = await readSaveFilePayload(relative("", path("1.SAV")));
  assert.ok(save.ok);
  const { bytes, ...named } = save;
  assert.equal(new TextDecoder().decode(bytes), "a: 1");
  assert.deepEqual(named, { ok: true, path: path("1.SAV"), folder, name: "1.SAV" });
  assert.equal((await readSaveFilePayload(path("largest.yaml"))).ok, true);
  const refusals: [chosen: string, message: RegExp][] = [
    [" ", /^No file path\.$/],
    [path("other.json"), /^Choose a \.sav, \.yaml, \.yml, or \.txt file\.$/],
    [path("folder.sav"), /^That path is not a file\.$/],
    [path("larger.yaml"), /^That save file is larger than the 48 MB editor limit\.$/],
    [path("missing.sav"), /^Could not read file: ENOENT/],
  ];
  for (const [chosen, message] of refusals) {
    const reply = await readSaveFilePayload(chosen);
    assert.match(reply.ok ? "" : reply.message, message);
  }
});

test("a save that the game is writing is read once it is whole", async ({ mock }) => {
  const path = join(folder, "written.sav");
  writeFileSync(path, "");
  const { mock: calls } = mock.method(fs, "open", async () => {
    writeFileSync(path, "all of it");
    calls.restore();
    syncBuiltinESMExports();
    throw Object.assign(new Error("The game has it"), { code: "EBUSY" });
  });
  syncBuiltinESMExports();
  const save = await readSaveFilePayload(path);
  assert.equal(save.ok && new TextDecoder().decode(save.bytes), "all of it");
});
