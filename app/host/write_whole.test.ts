import assert from "node:assert/strict";
import { readdirSync, readFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { writeFileWhole } from "./write_whole.ts";

const folder = temporaryFolder();

test("a file that another program holds for a moment is replaced once it lets go", async ({ mock }) => {
  const path = join(folder, "file");
  await writeFileWhole(path, "old");
  const { rename } = fs;
  const refuse = async () => {
    throw Object.assign(new Error("Held"), { code: "EPERM" });
  };
  const { mock: calls } = mock.method(fs, "rename", refuse);
  syncBuiltinESMExports();
  const written = writeFileWhole(path, "new");
  while (calls.callCount() < 3) await new Promise(setImmediate);
  assert.equal(readFileSync(path, "utf8"), "old");
  calls.mockImplementation(rename);
  await written;
  assert.equal(readFileSync(path, "utf8"), "new");

  calls.mockImplementation(refuse);
  await assert.rejects(writeFileWhole(path, "newer"), /Held/);
  assert.deepEqual(readdirSync(folder), ["file"]);
  calls.restore();
  syncBuiltinESMExports();
});

test("the last look at the old file may keep it, and who has it open need not be waited for", async ({
  mock,
}) => {
  const path = join(folder, "file");
  await writeFileWhole(path, "old");
  const lastLook = async () => {
    throw new Error("It has changed");
  };
  await assert.rejects(writeFileWhole(path, "new", { lastLook }), /It has changed/);
  const { mock: calls } = mock.method(fs, "rename", async () => {
    throw Object.assign(new Error("Held"), { code: "EPERM" });
  });
  syncBuiltinESMExports();
  await assert.rejects(writeFileWhole(path, "new", { once: true }), /Held/);
  assert.equal(calls.callCount(), 1);
  assert.deepEqual([readFileSync(path, "utf8"), readdirSync(folder)], ["old", ["file"]]);
});
