import assert from "node:assert/strict";
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { readWhole } from "./held_files.ts";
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
  const begun = performance.now();
  await assert.rejects(writeFileWhole(path, "newer"), {
    code: "EPERM",
    message: /^file is in use by another program/,
  });
  assert.ok(performance.now() - begun > 2000, "A scanner may take so long.");
  assert.deepEqual(readdirSync(folder), ["file"]);
  calls.restore();
  syncBuiltinESMExports();
});

test("what this account may not read is not waited for", { skip: notOnWindows.modes }, async ({ mock }) => {
  const refuse = async () => {
    throw Object.assign(new Error("Refused"), { code: "EACCES" });
  };
  mock.method(fs, "access", refuse);
  const { mock: calls } = mock.method(fs, "readFile", refuse);
  syncBuiltinESMExports();
  await assert.rejects(readWhole(join(folder, "file")), /this account may not open it/);
  assert.equal(calls.callCount(), 1);
  mock.restoreAll();
  syncBuiltinESMExports();
});

test("the last look at the old file may keep it, also while another program has it open", async ({
  mock,
}) => {
  const path = join(folder, "file");
  await writeFileWhole(path, "old");
  const lastLook = async () => {
    if (readFileSync(path, "utf8") !== "old") throw new Error("It has changed");
  };
  // Whoever has it open saves something newer.
  const { mock: calls } = mock.method(fs, "rename", async () => {
    writeFileSync(path, "newer");
    throw Object.assign(new Error("Held"), { code: "EPERM" });
  });
  syncBuiltinESMExports();
  await assert.rejects(writeFileWhole(path, "new", { lastLook }), /It has changed/);
  assert.equal(calls.callCount(), 1);
  assert.deepEqual([readFileSync(path, "utf8"), readdirSync(folder)], ["newer", ["file"]]);
  calls.restore();
  syncBuiltinESMExports();
});

test("what another program keeps from being removed is no second name of the file for the next write", async ({
  mock,
}) => {
  const path = join(folder, "new");
  const { mock: calls } = mock.method(fs, "rm", async (name: string) => {
    if (existsSync(name)) throw Object.assign(new Error("Held"), { code: "EBUSY" });
  });
  syncBuiltinESMExports();
  await writeFileWhole(path, "first", { onlyNew: true });
  calls.restore();
  syncBuiltinESMExports();
  const lastLook = async () => assert.equal(readFileSync(path, "utf8"), "first");
  await writeFileWhole(path, "second", { lastLook });
  assert.equal(readFileSync(path, "utf8"), "second");
  await fs.rm(path);
});

test("a full disk and a protected folder say what to do on this system", async ({ mock }) => {
  const advice = process.platform === "win32" ? "If Windows protects it" : "Make sure that";
  const refused = new RegExp(`^The folder of file takes no new files\\. ${advice}`);
  const path = join(folder, "file");
  await writeFileWhole(path, "old");
  const cases: [code: string, message: RegExp][] = [
    ["ENOSPC", /^The disk is full\./],
    ["ENOENT", refused],
    ["EPERM", refused],
    ["EROFS", refused],
    ["EIO", /^Refused$/],
  ];
  for (const [code, message] of cases) {
    const refuse = async () => {
      throw Object.assign(new Error("Refused"), { code });
    };
    // Where a folder is missing as well, the disk refuses that first.
    for (const first of ["mkdir", "writeFile"] as const) {
      for (const call of [first, "rm"] as const) mock.method(fs, call, refuse);
      syncBuiltinESMExports();
      await assert.rejects(writeFileWhole(path, "new"), { code, message });
      mock.restoreAll();
      syncBuiltinESMExports();
    }
  }
  assert.equal(readFileSync(path, "utf8"), "old");
});

test("a link stays one, also to a file that is still to be made, and permissions stay as they are", {
  skip: notOnWindows.links,
}, async () => {
  const elsewhere = join(folder, "elsewhere");
  mkdirSync(elsewhere);
  const kept = join(elsewhere, "kept");
  const link = join(folder, "link");
  symlinkSync(join("elsewhere", "kept"), link);
  await writeFileWhole(link, "first");
  // Not every account may give it to another group.
  await fs.chown(kept, -1, 1).catch(() => {});
  await fs.chmod(kept, 0o660);
  const { gid } = statSync(kept);
  await writeFileWhole(link, "second");
  assert.ok(lstatSync(link).isSymbolicLink());
  assert.equal(readFileSync(kept, "utf8"), "second");
  const { mode, gid: group } = statSync(kept);
  assert.deepEqual([mode & 0o777, group], [0o660, gid]);

  await fs.chmod(kept, 0o400);
  await assert.rejects(writeFileWhole(link, "third"), { message: /^kept is write-protected\./ });
  assert.deepEqual([readFileSync(kept, "utf8"), readdirSync(elsewhere)], ["second", ["kept"]]);
});
