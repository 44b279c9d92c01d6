import assert from "node:assert/strict";
import files, { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { powershell } from "../../../../desktop/system/commands.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import { lastFailure } from "./failed_update.ts";
import { listPackageFiles } from "./package_files.ts";
import type { StagedUpdate } from "./release_updater.ts";
import { windowsInstaller } from "./windows_installer.ts";
import { WINDOWS_HANDOFF_SCRIPT } from "./windows_scripts.ts";

/** In place of PowerShell: it runs no script that is still held, proves that it runs, and keeps what it was told. */
const HELPER = `
const { readFileSync, writeFileSync } = require("fs");
const decoded = (text) => JSON.parse(Buffer.from(text, "base64"));
const { script, payload } = decoded(process.argv.at(-1));
for (const path of [process.argv.at(-2), script]) readFileSync(path + ".scanned");
const told = decoded(payload);
writeFileSync(told.readyFile, told.readyToken);
writeFileSync(__filename + ".told", JSON.stringify(told));`;

test("on Windows, a helper is told what to install where, and may begin; a changed installer is refused", {
  skip: notOnWindows.scripts,
}, async (t) => {
  const folder = temporaryFolder();
  const place = join(folder, "Brassfern & Söhne");
  mkdirSync(join(place, "resources/dist"), { recursive: true });
  const executable = join(place, "Plovrin.exe");
  for (const file of [executable, join(place, "resources/dist/main.js")]) writeFileSync(file, "");
  await listPackageFiles(place);
  const installer = join(folder, "installer.exe");
  writeFileSync(installer, "new");

  // Here the whole Windows path is the name of a program on the search path.
  const program = join(folder, powershell("", process).file);
  writeFileSync(program, `#!${process.execPath}\n${HELPER}`, { mode: 0o755 });
  const { PATH } = process.env;
  process.env.PATH = `${folder}:${PATH}`;
  t.after(() => {
    process.env.PATH = PATH;
  });

  const { readFile } = fs;
  t.mock.method(fs, "readFile", async (path: string, encoding?: "utf8") => {
    if (!path.endsWith(".ps1") || existsSync(`${path}.scanned`)) return readFile(path, encoding);
    writeFileSync(`${path}.scanned`, "");
    throw Object.assign(new Error("A virus scanner has it"), { code: "EBUSY" });
  });
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });

  const handOffs = join(folder, "update-handoff-");
  const digest = await sha256(Buffer.from("new"));
  const release = { selected: { digest: `sha256:${digest}` } } as StagedUpdate["release"];
  const staged = await windowsInstaller({ executable, handOffs }).stage(installer, release);
  assert.equal(await staged.isWhole(), true);
  await staged.handOver();
  const told = JSON.parse(readFileSync(`${program}.told`, "utf8"));
  const { target, arguments: given, waitPid } = told;
  assert.deepEqual([told.installer, told.executable, told.sha256], [installer, executable, digest]);
  assert.deepEqual([target, given, waitPid], [place, `/S /D=${place}`, process.pid]);
  assert.equal(readFileSync(told.authorizeFile, "utf8"), told.readyToken);
  const asked = [...WINDOWS_HANDOFF_SCRIPT.matchAll(/\$data\.(\w+)/g)].map(([, name = ""]) => name);
  assert.deepEqual(
    asked.filter((name) => !(name in told)),
    [],
  );
  writeFileSync(told.errorLog, "No room");
  assert.equal(await lastFailure(handOffs), "No room");

  writeFileSync(installer, "another one");
  assert.equal(await staged.isWhole(), false);

  // A virus scanner that takes very long over it has not taken it away.
  const held = Object.assign(new Error("A virus scanner has it"), { code: "EACCES" });
  t.mock.method(files, "open", (...args: unknown[]) => (args.at(-1) as (error: Error) => void)(held));
  t.mock.method(fs, "access", () => Promise.reject(held));
  syncBuiltinESMExports();
  await assert.rejects(staged.isWhole(), /installer\.exe is in use by another program/);
});
