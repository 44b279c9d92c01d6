import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { packPortable, packSingleFile } from "../../build/package/linux_archives.ts";
import { notOnWindows } from "../not_on_windows.ts";
import { temporaryFolder } from "../temporary_folder.ts";

test("the single file unpacks itself once, and again when something of that is gone", {
  skip: notOnWindows.onlyLinux,
}, async () => {
  const work = temporaryFolder();
  const folder = join(work, "package");
  mkdirSync(join(folder, "resources/dist"), { recursive: true });
  writeFileSync(join(folder, "resources/dist/main.js"), "");
  writeFileSync(join(folder, "Plovrin"), '#!/bin/sh\nprintf "%s|" "$APPDIR" "$@"\n', { mode: 0o755 });
  const file = join(work, "Zoë's file");
  packPortable(folder, `${folder}.tar.gz`, 1);
  await packSingleFile(`${folder}.tar.gz`, file);

  const start = () => {
    const said = execFileSync(file, ["--setup", "a b"], { encoding: "utf8", env: { HOME: work } });
    const [place = "", ...args] = said.split("|");
    assert.deepEqual(args, ["--setup", "a b", ""]);
    return place;
  };
  const place = start();
  assert.equal(start(), place);
  rmSync(join(place, "resources"), { recursive: true });
  assert.notEqual(start(), place);
  assert.equal(start(), place);
  assert.equal(readdirSync(join(work, ".cache/zorv")).length, 1, "nothing else is left");
});
