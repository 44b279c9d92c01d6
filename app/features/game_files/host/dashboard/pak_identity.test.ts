import assert from "node:assert/strict";
import { appendFileSync, mkdirSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { pakOf } from "../../../../../build/game_data/archives.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { createPakIdentity } from "./pak_identity.ts";

const INDEX = "UX/ dashboard_controller.js";

/** An archive with other figures in its footer. */
function changed(figures: { version?: number; start?: number; length?: number }): Buffer {
  const archive = pakOf("data", INDEX);
  const footer = archive.length - 44;
  if (figures.version) archive.writeUInt32LE(figures.version, footer + 4);
  if (figures.start) archive.writeBigUInt64LE(BigInt(figures.start), footer + 8);
  if (figures.length) archive.writeBigUInt64LE(BigInt(figures.length), footer + 16);
  return archive;
}

test("a dashboard is known by its archive's index, which is read once", async ({ mock }) => {
  const paks = temporaryFolder();
  mkdirSync(join(paks, "mods"));
  const files: [name: string, contents: Buffer, isDashboard: boolean][] = [
    ["pakchunk90-Windows_90_P.pak", pakOf("data", INDEX), false],
    ["copy (1).PAK", pakOf("", INDEX), true],
    ["mods/pakchunk90-Windows_90_P.pak", pakOf("data", INDEX), true],
    ["late.pak", pakOf("data", `${" ".repeat(512)}${INDEX}`), false],
    ["other.pak", pakOf("data", "UX/"), false],
    ["short.pak", Buffer.alloc(43), false],
    ["newer.pak", changed({ version: 4 }), false],
    ["overlapping.pak", changed({ start: 5 }), false],
    ["endless.pak", changed({ length: 2 ** 52 }), false],
    ["no archive.txt", pakOf("data", INDEX), false],
  ];
  for (const [name, contents] of files) writeFileSync(join(paks, name), contents);
  const { extraDashboards } = createPakIdentity();
  const expected = files.filter(([, , isDashboard]) => isDashboard).map(([name]) => join(name));
  assert.deepEqual((await extraDashboards(paks)).sort(), expected.sort());

  const { mock: opened } = mock.method(fs, "open");
  syncBuiltinESMExports();
  await extraDashboards(paks);
  assert.equal(opened.callCount(), 0);
  opened.restore();
  syncBuiltinESMExports();
});

test("a file that changes while it is looked at has no identity yet", async () => {
  const path = join(temporaryFolder(), "growing");
  writeFileSync(path, Buffer.alloc(8 * 1024 * 1024));
  const { identify } = createPakIdentity();
  const found = identify(path);
  const growing = setInterval(() => appendFileSync(path, "more"), 1);
  await assert.rejects(found, /^Error: File changed while checking .*growing/);
  clearInterval(growing);
  assert.match((await identify(path)) ?? "", /^[0-9a-f]{64}$/);
  await assert.rejects(identify(join(path, "..")), /^Error: Expected a regular file/);
  assert.equal(await identify(`${path}-none`), undefined);
});
