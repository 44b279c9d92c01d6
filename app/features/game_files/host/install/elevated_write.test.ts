import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { dirname, join } from "node:path";
import { type TestContext, test } from "node:test";
import { runInNewContext } from "node:vm";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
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

const decoded = (encoded: string) => Buffer.from(encoded, "base64").toString("utf16le");

/** What PowerShell writes otherwise than JavaScript, as far as the script needs it. */
const WORDS: [RegExp, string][] = [
  [/\[void\]/g, ""],
  [/\[(?:\w+\.)*(\w+)\]::/g, "$1."],
  [/ConvertFrom-Json/g, "JSON.parse"],
  [/foreach \((\S+) in/g, "for ($1 of"],
  [/catch {/g, "catch (error) {"],
  [/{ throw }/g, "{ throw error }"],
  [/Start-Sleep -Milliseconds (\S+)/g, "sleep($1)"],
  [/ -ne /g, " !== "],
  [/ -gt /g, " > "],
];

/** Does what the script says, while a virus scanner looks into each new file. */
function runScript(script: string): void {
  const scanned = new Set<string>();
  function move(from: string, to: string): void {
    if (scanned.has(from)) throw new Error("It is being used by another process.");
    renameSync(from, to);
  }
  const digestOf = (bytes: Buffer) => createHash("sha256").update(bytes).digest("hex");
  runInNewContext(
    WORDS.reduce((text, [word, other]) => text.replace(word, other), script),
    {
      Encoding: { UTF8: { GetString: String } },
      Convert: { FromBase64String: (text: string) => Buffer.from(text, "base64") },
      SHA256: { Create: () => ({ ComputeHash: digestOf }) },
      BitConverter: { ToString: (digest: string) => ({ Replace: () => digest }) },
      NullString: {},
      Path: { GetDirectoryName: dirname },
      Directory: { CreateDirectory: (path: string) => mkdirSync(path, { recursive: true }) },
      File: {
        Exists: existsSync,
        ReadAllBytes: (path: string) => readFileSync(path),
        WriteAllBytes(path: string, bytes: Buffer) {
          writeFileSync(path, bytes);
          scanned.add(path);
        },
        Replace: move,
        Move: move,
        Delete: rmSync,
      },
      sleep: () => scanned.clear(),
    },
  );
}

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
    release();
    runScript(readFileSync(script, "utf8"));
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
