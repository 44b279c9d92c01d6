import assert from "node:assert/strict";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { type TestContext, test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { PATIENCE_MS, until } from "../../../../../test/until.ts";
import { powershell } from "../../../../desktop/system/commands.ts";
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

/** As a virus scanner does: until a second after the administrator's copy has come to the file. */
async function hold(path: string): Promise<void> {
  const script = `$held = [IO.File]::Open(${quoted(path)}, 'Open', 'Read', 'None')
[IO.File]::WriteAllText(${quoted(`${path}.held`)}, '')
while (-not [IO.File]::Exists(${quoted(join(game, "sdk_mods/new.py.zorv-new"))})) { Start-Sleep -Milliseconds 10 }
Start-Sleep -Seconds 1`;
  void thisGameMachine(true).run(powershell(script, process), PATIENCE_MS);
  await until("the file is held", () => existsSync(`${path}.held`));
  rmSync(`${path}.held`);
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

test("an administrator writes what is left, also what is held for a moment, and only over what he was told", {
  skip: !process.env.MACHINE_LOG && "only as on Windows (npm run test:windows): Windows itself would ask",
}, async (context) => {
  let meanwhile = () => hold(join(game, "old.dll"));
  const machine = windows(async (command) => {
    release();
    await meanwhile();
    return thisGameMachine(true).run(command);
  });
  let release = protect(game, context);
  assert.equal(await writeSteps(steps, { machine, stagingFolder }), true);
  assert.deepEqual(readdirSync(game).sort(), ["old.dll", "sdk_mods"]);
  assert.equal(readFileSync(join(game, "sdk_mods/new.py"), "utf8"), "new");
  assert.equal(readFileSync(join(game, "old.dll"), "utf8"), "newer");
  assert.deepEqual(readdirSync(stagingFolder), []);

  writeFileSync(join(game, "old.dll"), "old");
  rmSync(join(game, "sdk_mods/new.py"));
  meanwhile = async () => writeFileSync(join(game, "old.dll"), "somebody else's");
  release = protect(game, context);
  await assert.rejects(writeSteps(steps, { machine, stagingFolder }));
  assert.equal(readFileSync(join(game, "old.dll"), "utf8"), "somebody else's");
  assert.deepEqual(readdirSync(join(game, "sdk_mods")), []);
});

test("whoever declines is told so, and nothing is left of what could be written without him", async (context) => {
  writeFileSync(join(game, "old.dll"), "old");
  rmSync(join(game, "sdk_mods/new.py"), { force: true });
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
