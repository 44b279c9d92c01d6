import assert from "node:assert/strict";
import {
  chmodSync,
  cpSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import files from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { dirname, join, relative } from "node:path";
import { test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import { writeGameFolder } from "../../../../../practice/game_folder.ts";
import { endHostAfter } from "../../../../../test/ending_host.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { whileScanned } from "../../../../../test/while_scanned.ts";
import { createFindTarget } from "../find_target.ts";
import { type GameMachine, thisGameMachine } from "../game_machine.ts";
import type { RunningGames } from "../running/running_games.ts";
import { shippedWith } from "../shipped.ts";
import { createStackReport } from "../stack_report.ts";
import type { Step } from "./file_changes.ts";
import { createGameFolders } from "./game_folder.ts";
import { createStackInstall } from "./stack_install.ts";

const disk = temporaryFolder();
const bare = await writeGameFolder(disk);
const profile = join(disk, "profile");
const idle = join(disk, "processes");
mkdirSync(idle);
/** Among the files that virus scanners look into. */
const appResources = join(disk, "resources");
for (const part of ["afk_shift", "oak2", "sdkmod", "sdkmods"]) {
  cpSync(join("app/resources", part), join(appResources, part), { recursive: true });
}

const closed: RunningGames = {
  isRunning: async () => false,
  scan: async () => ({ processes: [], queryFailed: false }),
};

/** The application, as it is after a start. */
function startHost({ games = closed, machine = {} as Partial<GameMachine> } = {}) {
  const computer = { ...thisGameMachine(true), processFolder: idle, ...machine };
  const shipped = shippedWith({ resources: ".", appResources });
  const findTarget = createFindTarget({ machine: computer, games, remembered: async () => "" });
  const tools = { machine: computer, games, shipped, profile, findTarget };
  const report = createStackReport(shipped, findTarget);
  return {
    report,
    ...createStackInstall({ ...tools, report, folders: createGameFolders(computer, profile) }),
  };
}

type Files = Readonly<Record<string, string>>;

/** The game's folder as a player has it, with what he has put there himself. */
function reset(gameRoot: string, own: Files): void {
  rmSync(gameRoot, { recursive: true, force: true, maxRetries: 10 });
  cpSync(bare, gameRoot, { recursive: true });
  for (const [path, text] of Object.entries(own)) {
    mkdirSync(dirname(join(gameRoot, path)), { recursive: true });
    writeFileSync(join(gameRoot, path), text);
  }
}

function newGame(own: Files = {}) {
  const gameRoot = join(temporaryFolder(), "Borderlands 4");
  reset(gameRoot, own);
  return { gameRoot, sdkMods: join(gameRoot, "sdk_mods") };
}

function contentsOf(folder: string): Files {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  // What a write that was cut off has left goes by itself, once its process has ended. Each installation keeps the
  // dashboard's settings that it finds.
  const isOfGame = (name: string) => !/\.tmp$|^[0-9a-f]{64}\.json$/.test(name);
  const files = entries
    .filter((entry) => entry.isFile() && isOfGame(entry.name))
    .map(({ parentPath, name }) => join(parentPath, name));
  return Object.fromEntries(
    files.sort().map((file) => [relative(folder, file).replaceAll("\\", "/"), readFileSync(file, "latin1")]),
  );
}

const shippedText = (path: string): string => readFileSync(join("app/resources", path), "latin1");

const { gameRoot: readyGame, sdkMods: readyMods } = newGame();
const installed = await startHost().installBundledSdkMods(readyMods);
const ready = contentsOf(readyGame);

test("a bare game gets all it needs, and a second installation changes nothing", async () => {
  assert.equal(installed.ok, true, installed.message);
  assert.equal(ready["sdk_mods/Plovrin.sdkmod"], shippedText("sdkmod/Plovrin.sdkmod"));
  assert.equal(ready["sdk_mods/settings/Quillarn.json"], '{\n    "enabled": true\n}\n');
  const changedAt = () => Object.keys(ready).map((path) => [path, statSync(join(readyGame, path)).mtimeMs]);
  const before = changedAt();
  const again = await startHost().installBundledSdkMods(readyMods);
  assert.equal(again.ok, true);
  assert.equal(again.pak?.unchanged, true);
  assert.match(readFileSync(again.pak.settingsBackup, "utf8"), /"enabled": true/);
  assert.deepEqual(changedAt(), before);
  assert.deepEqual(contentsOf(readyGame), ready);
});

test("other programs that open the files, here and in the application's folder, are waited for", async () => {
  const { gameRoot, sdkMods } = newGame();
  for (const run of [
    () => startHost().report.detectOak2Status(readyMods),
    () => startHost().installBundledSdkMods(sdkMods),
    () => startHost().installOak2SdkManager(sdkMods),
  ]) {
    const { ok, message } = await whileScanned(run);
    assert.ok(ok, message);
  }
  assert.deepEqual(contentsOf(gameRoot), ready);
});

test("whoever asks for the SDK manager gets the mods with it", async () => {
  const { gameRoot, sdkMods } = newGame();
  // Nothing can be noted of it in the profile, as on a full disk. The game is on another one.
  const notes = join(profile, "oak2-cache");
  rmSync(notes, { recursive: true });
  writeFileSync(notes, "");
  const { ok, message, oak2Install, enabledMods } = await startHost().installOak2SdkManager(sdkMods);
  rmSync(notes);
  assert.deepEqual([ok, oak2Install?.ok, enabledMods?.ok], [true, true, true], message);
  assert.deepEqual(contentsOf(gameRoot), ready);
});

test("what is the player's own stays as it is, and he is told", async () => {
  const cases: [own: Files, message: RegExp][] = [
    [{ "sdk_mods/console_mod_menu.sdkmod": "" }, /^Incomplete SDK installation preserved/],
    [
      // Also when it comes from the very release that ships.
      { "OakGame/Binaries/Win64/dsound.dll": ready["OakGame/Binaries/Win64/dsound.dll"] ?? "" },
      /^Incomplete SDK installation preserved/,
    ],
    [{ "sdk_mods/Plovrin.sdkmod/notes.txt": "Mine" }, /^Setup preserved .*Plovrin\.sdkmod\. Move this/],
    [{ "sdk_mods/settings/VuzurEvoravevar.json": "null" }, /preserved\. .*VuzurEvoravevar\.json/],
  ];
  for (const [own, message] of cases) {
    const { gameRoot, sdkMods } = newGame(own);
    const before = contentsOf(gameRoot);
    const reply = await startHost().installBundledSdkMods(sdkMods);
    assert.equal(reply.ok, false);
    assert.match(reply.message, message);
    const isOfManager = reply.message.startsWith("Incomplete SDK");
    assert.equal(await startHost().refusesSdkManager(gameRoot), isOfManager, "so that nobody offers it");
    assert.deepEqual(contentsOf(gameRoot), before);
  }
});

test("whoever has changed the spawning mod or damaged a mod's settings gets all that comes before them", async () => {
  const cases: [own: Files, message: RegExp, later: RegExp][] = [
    [
      { "sdk_mods/Quillarn/LICENSE": "Mine" },
      /^oak2-mod-manager v0\.3 installed .* Setup preserved your version of .*LICENSE/,
      /\/(Quillarn\/.*|(Plovrin|Quillarn)\.json)$/,
    ],
    [
      { "sdk_mods/settings/Plovrin.json": "{broken" },
      /^oak2-mod-manager v0\.3 installed .* Repair or restore .*Plovrin\.json/,
      /\/(Plovrin|Quillarn)\.json$/,
    ],
  ];
  for (const [own, expected, later] of cases) {
    const { gameRoot, sdkMods } = newGame(own);
    const { ok, message } = await startHost().installOak2SdkManager(sdkMods);
    assert.equal(ok, false);
    assert.match(message, expected);
    const before = Object.entries(ready).filter(([path]) => !later.test(path));
    assert.deepEqual(contentsOf(gameRoot), { ...Object.fromEntries(before), ...own });
  }
});

test("a write-protected file is found before anything is written", async () => {
  const { gameRoot, sdkMods } = newGame({ "sdk_mods/Plovrin.sdkmod": "an older one" });
  chmodSync(join(sdkMods, "Plovrin.sdkmod"), 0o444);
  const before = contentsOf(gameRoot);
  const { ok, message } = await startHost().installBundledSdkMods(sdkMods);
  assert.equal(ok, false);
  assert.match(message, /^Plovrin\.sdkmod is write-protected\./);
  assert.deepEqual(contentsOf(gameRoot), before);
});

test("what was taken of our own SDK so that it can't load comes back; a complete one is left as it is", async () => {
  const { gameRoot, sdkMods } = newGame();
  await startHost().installBundledSdkMods(sdkMods);
  const libraries = ["OakGame/Binaries/Win64/dsound.dll", "OakGame/Binaries/Win64/Plugins/unrealsdk.dll"];
  const cases: [game: string, taken: string[]][] = [
    [gameRoot, libraries],
    // The profile knows of neither game.
    [`${gameRoot} on another disk`, libraries],
    [`${gameRoot} for a new beginning`, ["sdk_mods"]],
  ];
  for (const [game] of cases.slice(1)) cpSync(gameRoot, game, { recursive: true });
  for (const [game, taken] of cases) {
    for (const path of taken) rmSync(join(game, path), { recursive: true });
    assert.equal(await startHost().refusesSdkManager(game), false, game);
    const { ok, message } = await startHost().installBundledSdkMods(join(game, "sdk_mods"));
    assert.equal(ok, true, message);
    assert.deepEqual(contentsOf(game), ready);
  }
  for (const path of ["console_mod_menu.sdkmod", "keybinds"])
    rmSync(join(sdkMods, path), { recursive: true });
  const before = contentsOf(gameRoot);
  const { ok, message } = await startHost().installOak2SdkManager(sdkMods);
  assert.equal(ok, true, message);
  assert.match(message, /^Existing SDK\/mod manager preserved \(0\.3\)\./);
  assert.deepEqual(contentsOf(gameRoot), before);
});

test("a file that was emptied counts as missing, and comes back", async () => {
  const { gameRoot, sdkMods } = newGame();
  await startHost().installBundledSdkMods(sdkMods);
  const emptied = [
    "OakGame/Binaries/Win64/dsound.dll",
    "sdk_mods/Quillarn/__init__.py",
    "sdk_mods/settings/Plovrin.json",
  ];
  for (const path of emptied) {
    writeFileSync(join(gameRoot, path), "");
    assert.equal((await startHost().report.detectOak2Status(sdkMods)).ok, false, path);
    const { ok, message } = await startHost().installBundledSdkMods(sdkMods);
    assert.equal(ok, true, message);
  }
  assert.deepEqual(contentsOf(gameRoot), ready);
});

test("a file that has to make room is kept, and settings are only switched", async () => {
  const pak = "OakGame/Content/Paks/pakchunk90-Windows_90_P.pak";
  const own = {
    "sdk_mods/Plovrin.sdkmod": "an older one",
    [pak]: "another dashboard",
    // Left of an older SDK, and the same text.
    "sdk_mods/keybinds/__init__.py": "older",
    "sdk_mods/.stubs/unrealsdk.pyi": "older",
    "sdk_mods/settings/mods_base.json": '{"key": "F5"}',
    "sdk_mods/settings/Plovrin.json": '\uFEFF{"speed": 1.0, "enabled": false}',
    // With other line ends it is the same text.
    "sdk_mods/Quillarn/LICENSE": shippedText("sdkmods/Quillarn/LICENSE").replaceAll("\n", "\r\n"),
  };
  const { gameRoot, sdkMods } = newGame(own);
  const linked = `${gameRoot} in a mod manager`;
  linkSync(join(gameRoot, pak), linked);
  if (process.platform !== "win32") chmodSync(join(sdkMods, "settings/Plovrin.json"), 0o444);
  const reply = await startHost().installBundledSdkMods(sdkMods);
  assert.equal(reply.ok, true, reply.message);
  assert.equal(readFileSync(linked, "latin1"), ready[pak]);
  assert.equal(readFileSync(reply.modBackup ?? "", "utf8"), "an older one");
  assert.equal(readFileSync(reply.pak?.backup ?? "", "utf8"), "another dashboard");
  const settings = readFileSync(join(sdkMods, "settings/Plovrin.json"), "utf8");
  assert.equal(settings, '\uFEFF{"speed": 1.0, "enabled": true}');
  const now = contentsOf(gameRoot);
  for (const path of ["sdk_mods/settings/mods_base.json", "sdk_mods/Quillarn/LICENSE"] as const) {
    assert.equal(now[path], own[path]);
  }
});

test("where a virus scanner takes our dashboard, the player's own comes back, or he reads where it is kept", async ({
  mock,
}) => {
  const { rename, writeFile } = files;
  for (const isFull of [false, true]) {
    const { gameRoot, sdkMods } = newGame({
      "OakGame/Content/Paks/pakchunk90-Windows_90_P.pak": "another dashboard",
    });
    const pak = join(gameRoot, "OakGame/Content/Paks/pakchunk90-Windows_90_P.pak");
    let isTaken = false;
    const calls = [
      mock.method(files, "rename", async (from: string, to: string) => {
        await rename(from, to);
        if (to !== pak || isTaken) return;
        rmSync(pak);
        isTaken = true;
      }),
      mock.method(files, "writeFile", async (path: string, ...args: [string]) => {
        if (isFull && isTaken && path.startsWith(pak))
          throw Object.assign(new Error("Full"), { code: "ENOSPC" });
        await writeFile(path, ...args);
      }),
    ];
    syncBuiltinESMExports();
    const { message } = await startHost().installBundledSdkMods(sdkMods);
    for (const { mock } of calls) mock.restore();
    syncBuiltinESMExports();
    assert.match(message, /^Installed file verification failed/);
    const [, kept = pak] = message.split(" Backups: ");
    assert.equal(kept !== pak, isFull, message);
    assert.equal(readFileSync(kept, "utf8"), "another dashboard");
  }
});

test("nothing is touched while the game runs, or may run", async () => {
  const { gameRoot, sdkMods } = newGame();
  const games = { ...closed, isRunning: async () => true };
  const refusals = [
    startHost({ games }).installBundledSdkMods(sdkMods),
    startHost({ games }).installOak2SdkManager(sdkMods),
    // Windows could replace its files, but nobody has said so.
    startHost({ games, machine: { platform: "win32" } }).installBundledSdkMods(sdkMods),
    // It has started since, as Linux tells before each write.
    startHost({ machine: { platform: "linux", processFolder: join(disk, "none") } }).installBundledSdkMods(
      sdkMods,
    ),
  ];
  for (const { ok, message } of await Promise.all(refusals)) {
    assert.equal(ok, false);
    assert.match(message, /^(Borderlands 4 is running|Close Borderlands 4)/);
  }
  assert.deepEqual(contentsOf(gameRoot), contentsOf(bare));
});

test("an installation that is cut off anywhere is as good as done, or as none, after the next start", async () => {
  const own = {
    "sdk_mods/Plovrin.sdkmod": "an older one",
    "OakGame/Content/Paks/pakchunk90-Windows_90_P.pak": "another dashboard",
  };
  const { gameRoot, sdkMods } = newGame(own);
  const before = contentsOf(gameRoot);
  await startHost().installBundledSdkMods(sdkMods);
  const done = contentsOf(gameRoot);

  const seen = new Set<string>();
  // Wine takes twenty times as long.
  const stride = process.platform === "win32" ? 20 : 1;
  let steps = 0;
  for (let hasEnded = true; hasEnded; steps += stride) {
    reset(gameRoot, own);
    hasEnded = await endHostAfter(steps, () => startHost().installBundledSdkMods(sdkMods));
    // Settings that are switched meanwhile don't make it forget.
    if (steps === 60) await startHost().enableRequiredMods(sdkMods);
    await startHost().finish();
    const now = contentsOf(gameRoot);
    const outcome = isDeepStrictEqual(now, before) ? "none" : "done";
    if (outcome === "done") assert.deepEqual(now, done, `after ${steps} steps`);
    seen.add(outcome);
  }
  assert.deepEqual([...seen], ["none", "done"]);
});

test("what a failed installation could not take back is completed when the player tries again, and not before", async ({
  mock,
}) => {
  const { gameRoot, sdkMods } = newGame();
  const library = "OakGame/Binaries/Win64/dsound.dll";
  const folders = createGameFolders({ ...thisGameMachine(true), processFolder: idle }, profile);
  const [written, gone] = ["written", "gone"].map((name) => join(gameRoot, name)) as [string, string];
  writeFileSync(written, "old");
  const failing: Step = {
    changes: [written, gone].map((path) => ({
      path,
      contents: Buffer.from("new"),
      before: Buffer.from("old"),
    })),
    undo: true,
    changed(path) {
      writeFileSync(written, "by another program");
      return `${path} has changed.`;
    },
  };
  const { writeFile } = files;
  const { mock: calls } = mock.method(files, "writeFile", async (path: string, ...args: [string]) => {
    if (!existsSync(path)) return writeFile(path, ...args);
    // A virus scanner has our note of the installation for a moment.
    calls.restore();
    syncBuiltinESMExports();
    throw Object.assign(new Error("Held"), { code: "EBUSY" });
  });
  syncBuiltinESMExports();
  await assert.rejects(
    folders.open(gameRoot, ({ write }) => write(failing)),
    /gone has .*written has/,
  );
  rmSync(written);
  writeFileSync(join(gameRoot, library), ready[library] ?? "", "latin1");
  assert.deepEqual(await startHost().finish(), []);
  assert.equal((await startHost().installBundledSdkMods(sdkMods)).ok, true);
  assert.deepEqual(contentsOf(gameRoot), ready);
});

test("an installation that fails half-way says so; the next one finishes it, also what is taken later", async ({
  mock,
}) => {
  const library = "OakGame/Binaries/Win64/dsound.dll";
  const { writeFile } = files;
  const fail = (code: string) => () => assert.fail(Object.assign(new Error("Refused"), { code }));
  const troubles: [happens: (gameRoot: string, newFile: string) => void, message: RegExp][] = [
    [(gameRoot) => rmSync(join(gameRoot, library)), /^Installed file verification failed: .*dsound\.dll/],
    [fail("ENOSPC"), /^The disk is full/],
    // It has no name of its own yet.
    [(_gameRoot, newFile) => rmSync(newFile), /^Installed file .*Plovrin\.sdkmod\. A virus scanner/],
    // So Windows refuses what a virus scanner withholds.
    [fail("UNKNOWN"), /^Installed file .*Plovrin\.sdkmod\. A virus scanner/],
  ];
  for (const [happens, message] of troubles) {
    const { gameRoot, sdkMods } = newGame();
    const { mock: calls } = mock.method(files, "writeFile", async (path: string, ...args: [string]) => {
      await writeFile(path, ...args);
      if (!path.startsWith(join(sdkMods, "Plovrin.sdkmod"))) return;
      calls.restore();
      syncBuiltinESMExports();
      happens(gameRoot, path);
    });
    syncBuiltinESMExports();
    const failed = await startHost().installBundledSdkMods(sdkMods);
    assert.equal(failed.ok, false);
    assert.match(failed.message, message);
    assert.equal((await startHost().installBundledSdkMods(sdkMods)).ok, true);
    rmSync(join(gameRoot, library));
    assert.equal((await startHost().installBundledSdkMods(sdkMods)).ok, true);
    assert.deepEqual(contentsOf(gameRoot), ready);
  }
});
