import assert from "node:assert/strict";
import {
  copyFileSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { saveOfText } from "../../../../practice/character_save.ts";
import { writePracticeSaves } from "../../../../practice/saves.ts";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { practiceSaveAccess } from "../../../../test/replay_world.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";

const folder = temporaryFolder();
const { root, alice, bob, account } = await writePracticeSaves(folder);
const ALICE = "5b1f0c2e7d4a4e0b9c6d3a8f1e2d4c5b";

let whileDecrypting = () => {};
const saves = practiceSaveAccess(root, () => whileDecrypting());

test("a character's one save is found, and none while there are two", async () => {
  const { file, yaml } = await saves.locate(ALICE);
  assert.deepEqual([file, saveOfText(yaml).state.char_name], [alice, "Alice"]);

  const missing = { message: "The original character save is missing or ambiguous; no save was edited" };
  const copy = join(root, account, "7.SAV");
  copyFileSync(alice, copy);
  await assert.rejects(saves.locate(ALICE), missing);
  // Neither a link nor what lies too deep is a save of the game's.
  const deep = join(root, account, "2", "3", "4");
  mkdirSync(join(deep, "5"), { recursive: true });
  renameSync(copy, join(deep, "5", "7.sav"));
  symlinkSync(alice, join(deep, "7.sav"));
  assert.equal((await saves.locate(ALICE)).file, alice);
  await assert.rejects(saves.locate("0".repeat(32)), missing);

  for (let save = 100; save < 355; save++) writeFileSync(join(deep, `${save}.sav`), "");
  await assert.rejects(saves.locate(ALICE), { message: "Too many character saves to identify safely" });
  rmSync(join(root, account, "2"), { recursive: true });
});

const notOurs = { message: "Save is outside the native save folder" };

test("only a file of its own in the game's folder is a save", async () => {
  const outside = join(folder, "1.sav");
  copyFileSync(alice, outside);
  for (const file of [outside, root, dirname(alice)]) await assert.rejects(saves.decode(file), notOurs, file);
});

test("a link is no save", { skip: notOnWindows.links }, async () => {
  const link = join(dirname(alice), "3.sav");
  symlinkSync(bob, link);
  await assert.rejects(saves.decode(link), notOurs);
  rmSync(link);
});

test("a save that changes while it is read, or that is too large, is not taken", async () => {
  const whole = readFileSync(bob);
  // Half of it can't be opened, but that is not what is wrong.
  truncateSync(bob, 100);
  whileDecrypting = () => {
    writeFileSync(bob, whole);
    whileDecrypting = () => {};
  };
  await assert.rejects(saves.decode(bob), { code: "SAVE_CHANGED" });
  whileDecrypting = () => {
    copyFileSync(alice, bob);
    whileDecrypting = () => writeFileSync(bob, whole);
  };
  await assert.rejects(saves.decode(bob), { code: "SAVE_CHANGED" });
  whileDecrypting = () => {};
  truncateSync(bob, 48 * 1024 * 1024 + 1);
  await assert.rejects(saves.decode(bob), { message: "Save exceeds the 48 MB limit" });
});

test("a stray file that can't be read keeps no mission from being replayed", async () => {
  const stray = join(dirname(alice), "0.sav");
  writeFileSync(stray, "");
  // No program reads as much at once.
  truncateSync(stray, 2 ** 31);
  assert.equal(await saves.areClosed().finally(() => rmSync(stray)), false);
});

test("the folder closest to a save tells its account", () => {
  const epic = "0123456789abcdef0123456789ABCDEF";
  assert.equal(saves.account(`/saves/${account}/Profiles/client/1.sav`), account);
  assert.equal(saves.account(`C:\\saves\\${account}\\${epic}\\1.sav`), epic);
  assert.throws(() => saves.account(`/saves/${account}0/1.sav`), { message: /could not be identified/ });
});

test("the player hears when none of his saves can be opened", async () => {
  for (const file of [alice, bob]) writeFileSync(file, "GVAS");
  await assert.rejects(saves.locate(ALICE), {
    message: /^This build can't open the game's encrypted saves\..* No save was edited\.$/,
  });
});
