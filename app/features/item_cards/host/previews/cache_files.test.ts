/*
 * Checks that dropOldest goes by the age of files, not by their names, and leaves a folder alone.
 */
import assert from "node:assert/strict";
import { mkdirSync, readdirSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { dropOldest } from "./cache_files.ts";

test("the newest cards stay, and folders with them", async () => {
  const folder = temporaryFolder();
  mkdirSync(join(folder, "widgets"));
  for (const [at, name] of ["b", "a", "d", "c"].entries()) {
    writeFileSync(join(folder, name), "");
    // Times of 0 to 3 seconds make "b" the oldest and "c" the newest, however fast the files were
    // written.
    utimesSync(join(folder, name), at, at);
  }
  await dropOldest(folder, 2);
  assert.deepEqual(readdirSync(folder).sort(), ["c", "d", "widgets"]);
});
