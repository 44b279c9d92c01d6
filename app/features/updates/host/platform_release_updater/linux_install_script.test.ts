import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { INSTALL_SCRIPT } from "./linux_install_script.ts";
import { LIST } from "./package_files.ts";

/** A version that says its name and ends with a code; as a single file, or as a folder whose launcher starts the rest. */
function writeVersion(path: string, isFolder: boolean, name: string, code = 0): void {
  const program = `#!/bin/sh\necho ${name}\nexit ${code}\n`;
  mkdirSync(isFolder ? join(path, "resources") : dirname(path), { recursive: true });
  writeFileSync(isFolder ? join(path, "resources/main") : path, program, { mode: 0o755 });
  const launcher = `#!/bin/sh\nexec "\${0%/*}/resources/main"\n`;
  if (!isFolder) return;
  writeFileSync(join(path, "zorv"), launcher, { mode: 0o755 });
  writeFileSync(join(path, `only in ${name}`), "");
  const list = `${LIST}-${name}.txt`;
  writeFileSync(
    join(path, list),
    ["zorv", "resources", "resources/main", list, `only in ${name}`].join("\n"),
  );
}

/** Itself: what stands before it on many a developer's machine takes longer than all the rest. */
const PYTHON = spawnSync("python3", ["-c", "import sys; print(sys.executable, end='')"], {
  encoding: "utf8",
}).stdout;

/** How the script is ended: without a word, or as at a log-out. */
const KILLED = "kill -9 $$";
const ASKED_TO_END = "kill $BASHPID $$";

interface Circumstances {
  /** Ends the script before that of its steps. */
  killedAt?: number;
  end?: string;
  canExchange?: boolean;
  /** The player starts the old version again just before the command that begins like this. */
  openedBefore?: string;
}

/** Updates an old version to one that ends with this code. */
function update(
  isFolder: boolean,
  code: number,
  { killedAt = 0, end = KILLED, canExchange = true, openedBefore = "nothing" }: Circumstances = {},
) {
  const folder = temporaryFolder();
  const target = join(folder, "Brassfern's place");
  const stage = join(folder, ".stage", "new version");
  const launch = isFolder ? join(target, "zorv") : target;
  writeVersion(target, isFolder, "old");
  writeVersion(stage, isFolder, "new", code);
  const diary = isFolder ? join(target, "the player's diary") : `${target}'s diary`;
  writeFileSync(diary, "");
  // A single file unpacks it elsewhere.
  const program = join(isFolder ? target : temporaryFolder(), "Plovrin");
  copyFileSync("/bin/sleep", program);
  if (isFolder) writeFileSync(join(stage, "Plovrin"), "");
  const opened = join(folder, "opened");
  const open = `[ -e "${opened}" ] || { "$program" 60 > /dev/null 2>&1 & echo $! > "${opened}"
    until [ /proc/$!/exe -ef "$program" ]; do :; done; }`;
  const script = join(folder, "install.sh");
  writeFileSync(script, INSTALL_SCRIPT);
  const hostThatEnded = `${spawnSync("true").pid}`;
  // Waiting is no part of it.
  const stubs = `sync() { :; }; sleep() { :; }; python3() { ${canExchange ? `"${PYTHON}" "$@"` : "return 1"}; };`;
  const watch = `[ $((++at)) -ne ${killedAt} ] || ${end}; [[ $BASH_COMMAND != "${openedBefore}"* ]] || ${open}`;
  const steps = `${stubs} at=0; set -T; trap '${watch}' DEBUG; . "$0"`;
  const args = [hostThatEnded, target, stage, `${target}.previous-1`, launch, program];
  const reason = join(folder, "install-error.txt");
  const { stdout, signal } = spawnSync("bash", ["--norc", "-c", steps, script, ...args], {
    encoding: "utf8",
  });
  if (existsSync(opened)) process.kill(Number(readFileSync(opened, "utf8")));
  assert.ok(existsSync(diary), "what is the player's stays where it is");
  return {
    started: stdout.trim().split("\n"),
    wasKilled: signal !== null,
    startsNow: spawnSync(launch, { encoding: "utf8" }).stdout?.trim(),
    reason: existsSync(reason) ? readFileSync(reason, "utf8").trim() : "",
    hasNewParts: existsSync(join(target, "only in new")),
    beside: readdirSync(folder).filter((name) => name.startsWith("Brassfern's place.")),
  };
}

function startsWhereverItEnds(isFolder: boolean, end: string, canExchange: boolean): void {
  for (let step = 1; ; step++) {
    const { wasKilled, startsNow } = update(isFolder, 3, { killedAt: step, end, canExchange });
    assert.match(startsNow ?? "nothing", /^(old|new)$/, `cut off before step ${step}`);
    if (!wasKilled) break;
    assert.ok(step < 200);
  }
}

const FAILED = "The new version failed at once and was taken back.";
const skip = notOnWindows.scripts;

for (const isFolder of [false, true]) {
  const form = isFolder ? "folder" : "single file";

  test(`the new ${form} takes the old one's place, unless it fails at once`, { skip }, () => {
    const installed = update(isFolder, 0);
    assert.deepEqual(installed.started, ["new"]);
    assert.deepEqual([installed.startsNow, installed.reason], ["new", ""]);
    assert.equal(installed.hasNewParts, isFolder);
    assert.deepEqual(installed.beside, ["Brassfern's place.previous-1"]);

    const failed = update(isFolder, 3);
    assert.deepEqual(failed.started, ["new", "old"]);
    assert.deepEqual([failed.startsNow, failed.reason], ["old", FAILED]);
    assert.equal(failed.hasNewParts, false);
    assert.match(failed.beside.join(), /^Brassfern's place\.failed-\d+$/);
  });

  test(`wherever the update of a ${form} is cut off, a version starts`, { skip }, () =>
    startsWhereverItEnds(isFolder, KILLED, true),
  );
}

test(
  "also where two folders can't change places in one step, a log-out leaves a version that starts",
  {
    skip,
  },
  () => startsWhereverItEnds(true, ASKED_TO_END, false),
);

test("whoever starts the old version again during the update keeps its files, and reads why it is still there", {
  skip,
}, () => {
  for (const isFolder of [false, true]) {
    // While the script waits, or when it no longer does.
    for (const openedBefore of ["tries=0", "put "]) {
      const { started, startsNow, reason } = update(isFolder, 0, { openedBefore });
      assert.deepEqual([started, startsNow], [["old"], "old"], openedBefore);
      assert.match(reason, /^Brassfern was in use\./);
    }
  }
});
