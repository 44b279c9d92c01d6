import assert from "node:assert/strict";
import { execFile, execFileSync } from "node:child_process";
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { promisify } from "node:util";
import { listPackageFiles } from "../../app/features/updates/host/platform_release_updater/package_files.ts";
import { packPortable, packSingleFile } from "../../build/package/linux_archives.ts";
import { notOnWindows } from "../not_on_windows.ts";
import { temporaryFolder } from "../temporary_folder.ts";

const ITEMS = "resources/app/resources/docs/items.json";

test("the single file unpacks itself once, and again when something of that is gone; the player's game data stays", {
  skip: notOnWindows.onlyLinux,
}, async () => {
  const work = temporaryFolder();
  const folder = join(work, "package");
  cpSync("dist", join(folder, "resources/dist"), { recursive: true });
  const program = `case $1 in *.js) exec '${process.execPath}' "$@"; esac\nprintf "%s|" "$APPDIR" "$@"\n`;
  writeFileSync(join(folder, "Plovrin"), `#!/bin/sh\n${program}`, { mode: 0o755 });
  mkdirSync(dirname(join(folder, ITEMS)), { recursive: true });

  async function pack(version: string): Promise<string> {
    writeFileSync(join(folder, ITEMS), version);
    await listPackageFiles(folder);
    const file = join(work, `Zoë's ${version}`);
    packPortable(folder, `${folder}.tar.gz`, 1);
    await packSingleFile(`${folder}.tar.gz`, file);
    return file;
  }
  const start = (file: string) => {
    const said = execFileSync(file, ["--setup", "a b"], { encoding: "utf8", env: { HOME: work } });
    const [place = "", ...args] = said.split("|");
    assert.deepEqual(args, ["--setup", "a b", ""]);
    return place;
  };
  const file = await pack("old");
  // Where one click opens a file, many still click twice.
  const clicks = [1, 2].map(() => promisify(execFile)(file, { env: { HOME: work } }));
  const [first, second] = await Promise.all(clicks);
  assert.deepEqual(second, first, "both run from the same folder, and neither complains");
  const place = start(file);
  assert.equal(start(file), place);
  for (const damage of [
    () => rmSync(join(place, "resources"), { recursive: true }),
    // As a power cut leaves them.
    () => execFileSync("find", [place, "-type", "f", "-exec", "truncate", "--size=0", "{}", "+"]),
  ]) {
    damage();
    assert.notEqual(start(file), place);
    assert.equal(start(file), place);
    assert.equal(readFileSync(join(place, ITEMS), "utf8"), "old");
  }
  const left = () => readdirSync(join(work, ".cache/zorv")).length;
  assert.equal(left(), 1, "nothing else is left");

  const next = await pack("new");
  assert.equal(readFileSync(join(start(next), ITEMS), "utf8"), "new");
  writeFileSync(join(start(file), ITEMS), "his");
  assert.equal(readFileSync(join(start(next), ITEMS), "utf8"), "his");
  assert.equal(left(), 1);
});
