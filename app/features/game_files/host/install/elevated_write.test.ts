import assert from "node:assert/strict";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { dirname, join } from "node:path";
import { type TestContext, test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import { type GameMachine, thisGameMachine } from "../game_machine.ts";
import { quoted, runChecked } from "./elevated_write.ts";
import { type Step, writeSteps } from "./file_changes.ts";

const root = temporaryFolder();
const game = join(root, "Program Files", "Tim’s & Zoë's Game");
const stagingFolder = join(root, "profile");
mkdirSync(game, { recursive: true });
writeFileSync(join(game, "old.dll"), "old");

const steps: Step[] = [
  {
    changes: [
      { path: join(game, "sdk_mods/new.py"), contents: Buffer.from("new"), before: undefined },
      { path: join(game, "old.dll"), contents: Buffer.from("newer"), before: Buffer.from("old") },
    ],
    undo: true,
    changed: String,
  },
];

const decoded = (encoded: string, as: "utf16le" | "utf8" = "utf16le") =>
  Buffer.from(encoded, "base64").toString(as);

/** Only an administrator may write there from now on. */
function protect(place: string, { mock }: TestContext): () => void {
  const { writeFile } = fs;
  const { mock: calls } = mock.method(fs, "writeFile", async (path: string, ...args: never[]) => {
    if (path.startsWith(place)) throw Object.assign(new Error("EPERM: not permitted"), { code: "EPERM" });
    return (writeFile as (...all: unknown[]) => Promise<void>)(path, ...args);
  });
  syncBuiltinESMExports();
  return () => {
    calls.restore();
    syncBuiltinESMExports();
  };
}

const windows = (run: GameMachine["run"]): GameMachine => ({
  ...thisGameMachine(true),
  platform: "win32",
  run,
});

test("an administrator writes what is left, and only what has the digests that he was told", async (context) => {
  const release = protect(game, context);
  const machine = windows(async ({ args }) => {
    // What PowerShell would be started with, by the user's consent.
    const outer = decoded(args.at(-1) ?? "");
    const inner = decoded(/-EncodedCommand (\S+)'/.exec(outer)?.[1] ?? "");
    const [, script = "", digest = ""] = /ReadAllBytes\('(.+?)'\)\n.* -ne '(\w{64})'/.exec(inner) ?? [];
    assert.equal(inner, runChecked(script, digest));
    const list = /\$list = '(.+)'/.exec(readFileSync(script, "utf8"))?.[1] ?? "";
    release();
    for (const { from, to, before } of JSON.parse(decoded(list, "utf8"))) {
      assert.equal(before, existsSync(to) ? await sha256(readFileSync(to)) : "", "what it may replace");
      mkdirSync(dirname(to), { recursive: true });
      writeFileSync(to, readFileSync(from));
    }
    return "";
  });
  assert.equal(await writeSteps(steps, { machine, stagingFolder }), true);
  assert.deepEqual(readdirSync(game).sort(), ["old.dll", "sdk_mods"]);
  assert.equal(readFileSync(join(game, "old.dll"), "utf8"), "newer");
  assert.deepEqual(readdirSync(stagingFolder), []);
});

test("whoever declines is told so, and nothing is left of what could be written without him", async (context) => {
  writeFileSync(join(game, "old.dll"), "old");
  rmSync(join(game, "sdk_mods/new.py"));
  const release = protect(join(game, "old.dll"), context);
  const declined = Object.assign(new Error("Command failed"), {
    stderr: "The operation was canceled by the user.",
  });
  const machine = windows(() => Promise.reject(declined));
  await assert.rejects(writeSteps(steps.slice(), { machine, stagingFolder }), {
    message: /administrator .* canceled by the user\.$/,
  });
  release();
  assert.equal(readFileSync(join(game, "old.dll"), "utf8"), "old");
  assert.deepEqual(readdirSync(join(game, "sdk_mods")), []);
});

test("no folder's name can end its quotes, and the command stays short enough for Windows", () => {
  assert.equal(quoted("C:\\Tim's\\Zoë’s"), "'C:\\Tim''s\\Zoë’’s'");
  const longest = `C:\\${"a".repeat(257)}`;
  const command = Buffer.from(runChecked(longest, "0".repeat(64)), "utf16le").toString("base64");
  assert.ok(command.length < 1900, `${command.length}`);
});
