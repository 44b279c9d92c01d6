import assert from "node:assert/strict";
import { mkdirSync, mkdtempSync, utimesSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { handOffFolders, isReplaced, lastFailure } from "./failed_update.ts";

test("the version that comes back says why its last update has failed, and no other one does", async () => {
  const profile = temporaryFolder();
  const ours = handOffFolders(profile, "1.0.0");
  let time = 1;
  const handOff = (problem?: string) => {
    mkdirSync(dirname(ours), { recursive: true });
    const folder = mkdtempSync(ours);
    if (problem) writeFileSync(join(folder, "install-error.txt"), problem);
    utimesSync(folder, time, time++);
  };
  assert.equal(await lastFailure(ours), "");
  // As PowerShell writes it.
  handOff("Der Vorgang wurde durch den Benutzer abgebrochen");
  assert.equal(await lastFailure(ours), "Der Vorgang wurde durch den Benutzer abgebrochen");
  handOff("Installer exited with code 3");
  assert.match(await lastFailure(ours), /^Brassfern was in use\./);
  assert.equal(await lastFailure(handOffFolders(profile, "1.0.1")), "");
  handOff();
  assert.equal(await lastFailure(ours), "");
});

test("a version notices that another one has taken its place while it was starting", async ({ mock }) => {
  const resources = temporaryFolder();
  assert.equal(await isReplaced(resources, "1.0.0"), false);
  writeFileSync(join(resources, "package.json"), '{ "version": "1.0.0" }');
  assert.equal(await isReplaced(resources, "1.0.0"), false);
  writeFileSync(join(resources, "package.json"), '{ "version": "1.1.0" }');
  mock.method(fs, "readFile", async () => {
    mock.restoreAll();
    syncBuiltinESMExports();
    throw Object.assign(new Error("A virus scanner has it"), { code: "EBUSY" });
  });
  syncBuiltinESMExports();
  assert.equal(await isReplaced(resources, "1.0.0"), true);
});
