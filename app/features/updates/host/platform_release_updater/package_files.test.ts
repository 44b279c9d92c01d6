import assert from "node:assert/strict";
import { cpSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { expectOwnFiles, keepGameData, listPackageFiles } from "./package_files.ts";

const ITEMS = "resources/app/resources/external_app/items.json";
const NAMES = "resources/app/resources/mod_extracted/größe.json";
const PLACES = "resources/app/resources/docs/places.json";
const ADDED = "resources/app/resources/external_app/more/items2.json";
const MOD = "resources/app/resources/sdkmod/Plovrin.sdkmod";

function write(folder: string, file: string, text: string): void {
  mkdirSync(dirname(join(folder, file)), { recursive: true });
  writeFileSync(join(folder, file), text);
}

/** A package whose files say its version. */
async function writePackage(version: string): Promise<string> {
  const folder = temporaryFolder();
  const files = ["Plovrin", `resources/dist/chunk-${version}.js`, ITEMS, NAMES, PLACES, MOD];
  for (const file of files) write(folder, file, version);
  await listPackageFiles(folder);
  return folder;
}

test("what an older package has left is in nobody's way, nor is the game's data; what else is the player's is", async () => {
  const folder = await writePackage("old");
  cpSync(await writePackage("new"), folder, { recursive: true });
  write(folder, ADDED, "his");
  await expectOwnFiles(folder, ["resources"]);
  write(folder, "resources/dist/diary.txt", "his");
  await assert.rejects(expectOwnFiles(folder, ["resources"]), /diary\.txt is not part of Brassfern/);
});

test("the game's data that the player has put in goes along into the next version, and nothing else does", async () => {
  const old = await writePackage("old");
  const next = await writePackage("new");
  for (const file of [ITEMS, ADDED, MOD, "resources/dist/chunk-old.js"]) write(old, file, "his");
  await keepGameData(old, next);
  const textOf = (file: string) => readFileSync(join(next, file), "utf8");
  assert.deepEqual([ITEMS, ADDED, NAMES, MOD].map(textOf), ["his", "his", "new", "new"]);
  assert.throws(() => textOf("resources/dist/chunk-old.js"));
  // It is still his after one more.
  const last = await writePackage("last");
  await keepGameData(next, last);
  assert.equal(readFileSync(join(last, ITEMS), "utf8"), "his");
});

test("a link to the player's own folder stays a link, and what it leads to stays as it is", {
  skip: notOnWindows.links,
}, async () => {
  const old = await writePackage("old");
  const next = await writePackage("new");
  const own = temporaryFolder();
  write(own, "items.json", "his");
  rmSync(join(old, dirname(ITEMS)), { recursive: true });
  symlinkSync(own, join(old, dirname(ITEMS)));
  await keepGameData(old, next);
  write(own, "items.json", "newer");
  assert.equal(readFileSync(join(next, ITEMS), "utf8"), "newer");
});
