import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { appEntry, launcherScript, setupEntry } from "./desktop_entries.ts";
import { locations } from "./install_locations.ts";

test("a home of any name starts the application, and nothing else", { skip: notOnWindows.scripts }, () => {
  const { image, launcher } = locations(join(temporaryFolder(), 'Tim\'s $(exit 3) "100%"'));
  for (const file of [image, launcher]) mkdirSync(dirname(file), { recursive: true });
  writeFileSync(image, '#!/bin/sh\nprintf "%s|" "$ZORV_SAVE_ROOT" "$@"\n', { mode: 0o755 });
  const start = (prefix: string | undefined, before?: string) => {
    const script = launcherScript(image, prefix, before);
    writeFileSync(launcher, script, { mode: 0o755 });
    return { script, said: execFileSync(launcher, ["--setup", "a b"], { encoding: "utf8", env: {} }) };
  };
  assert.equal(start(undefined).said, "|--setup|a b|");
  const saves = "/Tim's/pfx/drive_c/users/steamuser/Documents/My Games/Borderlands 4/Saved/SaveGames";
  const first = start("/Tim's/pfx");
  assert.equal(first.said, `${saves}|--setup|a b|`);
  // A repair that does not get as far as the game's Windows still leaves the saves where they are.
  assert.deepEqual(start(undefined, first.script), first);
});

test("the applications menu reads every letter of a path as one", { skip: notOnWindows.slashes }, () => {
  const places = locations('/home/a\\b$c"100%');
  const command = String.raw`Exec="/home/a\\\\b\\$c\\"100%%/.local/bin/zorv"`;
  assert.ok(appEntry(places).split("\n").includes(command));
  assert.ok(setupEntry(places).split("\n").includes(`${command} --setup`));
  assert.throws(() => locations("/home/a\nExec=b"), { message: "The user home directory is invalid." });
});
