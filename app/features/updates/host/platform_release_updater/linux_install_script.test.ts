import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { INSTALL_SCRIPT } from "./linux_install_script.ts";

/** A version that says its name and ends with a code; as a single file, or as a folder with a launcher. */
function writeVersion(path: string, isFolder: boolean, name: string, code = 0): void {
  const program = `#!/bin/sh\necho ${name}\nexit ${code}\n`;
  mkdirSync(isFolder ? path : dirname(path), { recursive: true });
  writeFileSync(isFolder ? join(path, "zorv") : path, program, { mode: 0o755 });
}

/** Updates an old version; `killedAt` ends the script, without a word, before that of its steps. */
function update(isFolder: boolean, code: number, killedAt = 0) {
  const folder = temporaryFolder();
  const target = join(folder, "Brassfern's place");
  const stage = join(folder, ".stage", "new version");
  const launch = isFolder ? join(target, "zorv") : target;
  writeVersion(target, isFolder, "old");
  writeVersion(stage, isFolder, "new", code);
  const script = join(folder, "install.sh");
  writeFileSync(script, INSTALL_SCRIPT);
  const hostThatEnded = `${spawnSync("true").pid}`;
  // The disk's own time is no part of it.
  const steps = `sync() { :; }; at=0; set -T; trap '[ $((++at)) -ne ${killedAt} ] || kill -9 $$' DEBUG; . "$0"`;
  const args = [hostThatEnded, target, stage, `${target}.previous-1`, launch];
  const { stdout, signal } = spawnSync("bash", ["-c", steps, script, ...args], { encoding: "utf8" });
  return {
    started: stdout.trim().split("\n"),
    wasKilled: signal !== null,
    startsNow: spawnSync(launch, { encoding: "utf8" }).stdout?.trim(),
    beside: readdirSync(folder).filter((name) => name.startsWith("Brassfern's place.")),
  };
}

const skip = notOnWindows.scripts;

for (const isFolder of [false, true]) {
  const form = isFolder ? "folder" : "single file";

  test(`the new ${form} takes the old one's place, unless it fails at once`, { skip }, () => {
    const installed = update(isFolder, 0);
    assert.deepEqual(installed.started, ["new"]);
    assert.equal(installed.startsNow, "new");
    assert.deepEqual(installed.beside, ["Brassfern's place.previous-1"]);

    const failed = update(isFolder, 3);
    assert.deepEqual(failed.started, ["new", "old"]);
    assert.equal(failed.startsNow, "old");
    assert.match(failed.beside.join(), /^Brassfern's place\.failed-\d+$/);
  });

  test(`wherever the update of a ${form} is cut off, a version starts`, { skip }, () => {
    for (let step = 1; ; step++) {
      const { wasKilled, startsNow } = update(isFolder, 3, step);
      assert.match(startsNow ?? "nothing", /^(old|new)$/, `cut off before step ${step}`);
      if (!wasKilled) break;
      assert.ok(step < 200);
    }
  });
}
