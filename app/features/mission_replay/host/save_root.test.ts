import assert from "node:assert/strict";
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { replaySaveRoot } from "./save_root.ts";

const documents = temporaryFolder();
const rootFor = (platform: NodeJS.Platform, ZORV_SAVE_ROOT?: string) =>
  replaySaveRoot({ platform, env: { ZORV_SAVE_ROOT }, documentsFolder: async () => documents });

test("the game's saves are looked for where they are, and on Linux nowhere but where the user says", async () => {
  const savesOf = (name: string) => join(documents, "My Games", name, "Saved", "SaveGames");
  assert.equal(await rootFor("win32", "/elsewhere"), savesOf("Borderlands 4"));
  mkdirSync(savesOf("Bl4"), { recursive: true });
  assert.equal(await rootFor("win32"), savesOf("Bl4"));
  mkdirSync(savesOf("Borderlands 4"), { recursive: true });
  assert.equal(await rootFor("win32"), savesOf("Borderlands 4"));

  assert.equal(await rootFor("linux", "/prefix/SaveGames"), "/prefix/SaveGames");
  for (const given of [undefined, "", "SaveGames"]) {
    await assert.rejects(rootFor("linux", given), { message: /^Linux save replay needs ZORV_SAVE_ROOT/ });
  }
});
