import assert from "node:assert/strict";
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { PATIENCE_MS } from "../../../../../test/until.ts";
import { type GameMachine, thisGameMachine } from "../game_machine.ts";
import { assertGameIdle } from "./game_idle.ts";
import { createRunningGames } from "./running_games.ts";

const root = temporaryFolder();
const processFolder = join(root, "proc");
const library = join(root, "steamapps");
const game = join(library, "common", "Borderlands 4");
const data = join(library, "compatdata", "1285190");
const prefix = join(data, "pfx");

const linux: GameMachine = { ...thisGameMachine(true), platform: "linux", processFolder };

interface Process {
  args: string[];
  env?: Record<string, string>;
}

function run(...processes: Process[]): void {
  rmSync(processFolder, { recursive: true, force: true });
  mkdirSync(join(processFolder, "self"), { recursive: true });
  for (const [id, { args, env = {} }] of processes.entries()) {
    const folder = join(processFolder, `${id + 1}`);
    mkdirSync(folder);
    writeFileSync(join(folder, "cmdline"), args.map((arg) => `${arg}\0`).join(""));
    const settings = Object.entries(env).map(([name, value]) => `${name}=${value}\0`);
    writeFileSync(join(folder, "environ"), settings.join(""));
    symlinkSync(root, join(folder, "cwd"));
  }
}

if (!notOnWindows.links) {
  mkdirSync(join(prefix, "dosdevices"), { recursive: true });
  mkdirSync(game, { recursive: true });
  writeFileSync(join(prefix, "user.reg"), "");
  symlinkSync("/", join(prefix, "dosdevices", "z:"));
  symlinkSync(library, join(prefix, "dosdevices", "s:"));
  mkdirSync(join(prefix, "dosdevices", "c:"));
  const program = join(game, "OakGame/Binaries/Win64/Borderlands4.exe");
  mkdirSync(join(program, ".."), { recursive: true });
  for (const file of [program, join(game, "Borderlands4.exe")]) writeFileSync(file, "");
}

const PROGRAM = "OakGame\\Binaries\\Win64\\Borderlands4.exe";
const steam = { STEAM_COMPAT_DATA_PATH: data };

test("on Linux, a running game is known by its arguments, and its folder where that is certain", {
  skip: notOnWindows.links,
}, async () => {
  const onZ = `Z:${game.replaceAll("/", "\\")}\\${PROGRAM}`;
  const onS = `S:\\common\\Borderlands 4\\${PROGRAM}`;
  const known = { protonPrefix: prefix, protonGameRoot: game };
  const none = { protonPrefix: "", protonGameRoot: "" };
  const cases: [process: Process, found: object][] = [
    [
      { args: [onZ], env: steam },
      { gameRoot: game, ...known },
    ],
    [
      { args: [onS], env: steam },
      { gameRoot: "", ...known },
    ],
    [
      { args: [onS], env: { ...steam, WINEPREFIX: prefix } },
      { gameRoot: "", ...known },
    ],
    [
      { args: [onS], env: { ...steam, WINEPREFIX: root } },
      { gameRoot: "", ...none },
    ],
    [
      { args: [onS], env: { STEAM_COMPAT_DATA_PATH: library } },
      { gameRoot: "", ...none },
    ],
    [
      { args: [`C:\\${PROGRAM}`], env: steam },
      { gameRoot: "", protonPrefix: prefix, protonGameRoot: "" },
    ],
    [
      { args: [`S:\\..\\${PROGRAM}`], env: steam },
      { gameRoot: "", protonPrefix: prefix, protonGameRoot: "" },
    ],
    [
      { args: ["S:\\common\\Borderlands 4\\Borderlands4.exe"], env: steam },
      { gameRoot: "", ...known },
    ],
    [{ args: ["proton", "run", onZ], env: steam }, { gameRoot: game }],
    [
      { args: ["steamapps/common/Borderlands 4/oakgame/binaries/win64/borderlands4-win64-shipping.exe"] },
      { gameRoot: game, protonPrefix: "", protonGameRoot: game },
    ],
  ];
  for (const [process, found] of cases) {
    run(process, { args: ["steam"], env: { GAME: onZ } });
    const { processes, queryFailed } = await createRunningGames(linux).scan();
    assert.deepEqual([processes, queryFailed], [[found], false], process.args.join(" "));
  }
  // For a Flatpak, the same name leads elsewhere.
  run({ args: [onZ] });
  const startedIn = join(processFolder, "1", "cwd");
  rmSync(startedIn);
  symlinkSync("../..", startedIn);
  assert.equal((await createRunningGames(linux).scan()).processes[0]?.gameRoot, "");
  rmSync(processFolder, { recursive: true });
  assert.equal(await createRunningGames(linux).isRunning(), true, "nobody can tell");
});

test("nothing is written while a program runs in the game's Windows, or may do so", {
  skip: notOnWindows.links,
}, async () => {
  const cases: [processes: Process[], gameRoot: string, isIdle: boolean][] = [
    [[], game, true],
    [[{ args: ["/usr/bin/wineserver"], env: { WINEPREFIX: join(root, "proc") } }], game, true],
    [[{ args: ["/usr/bin/wineserver"], env: { WINEPREFIX: prefix } }], game, false],
    [[{ args: ["python3", "/steam/proton", "run"], env: steam }], game, false],
    [[{ args: ["wine64"] }], game, false],
    [[{ args: ["wine64"], env: { WINEPREFIX: "relative" } }], game, false],
    // A game that Steam has not installed may run in any of them.
    [[{ args: ["wine"], env: { WINEPREFIX: join(root, "proc") } }], root, false],
    [[{ args: ["wine-notes.txt"] }], root, true],
  ];
  for (const [processes, gameRoot, isIdle] of cases) {
    run(...processes);
    const said = await assertGameIdle(gameRoot, linux).then(
      () => "",
      ({ code }) => code,
    );
    assert.equal(said, isIdle ? "" : "ZORV_GAME_BUSY", JSON.stringify(processes));
  }
});

test("Windows is asked for its processes once, as long as the same games run", async () => {
  const folder = "D:\\Spiele für Zoë\\Borderlands 4";
  let path = `${folder}\\${PROGRAM}`;
  const asked: string[] = [];
  let list = "";
  const windows: GameMachine = {
    ...linux,
    platform: "win32",
    env: {},
    async run({ file }) {
      asked.push(file.replace(/.*\\/, ""));
      if (file.endsWith("tasklist.exe")) return list;
      return JSON.stringify([
        { ProcessId: process.pid, ExecutablePath: path },
        { ProcessId: process.ppid, ExecutablePath: null },
      ]);
    },
  };
  const games = createRunningGames(windows);
  list = "INFO: No tasks are running which match the specified criteria.\r\n";
  assert.deepEqual(await games.scan(), { processes: [], queryFailed: false });
  assert.equal(await games.isRunning(), false);

  const row = (name: string, id: number) => `"${name}","${id}","Console","1","2,345,678 K"\r\n`;
  list = row("Borderlands4.exe", process.pid) + row("borderlands4.exe", process.ppid);
  asked.length = 0;
  const found = { processes: [{ gameRoot: folder }, { gameRoot: "" }] };
  for (const scan of await Promise.all([games.scan(), games.scan()])) {
    assert.deepEqual(scan, { ...found, queryFailed: false });
  }
  assert.deepEqual(await games.scan(), { ...found, queryFailed: false });
  assert.deepEqual(asked, ["tasklist.exe", "powershell.exe"]);

  // What starts the game is no other game.
  path = `${folder}\\Borderlands4.exe`;
  assert.deepEqual(await createRunningGames(windows).scan(), { ...found, queryFailed: false });

  const broken = createRunningGames({ ...windows, run: async () => Promise.reject(new Error("Denied")) });
  assert.deepEqual(await broken.scan(), { processes: [], queryFailed: true });
  assert.equal(await broken.isRunning(), true);
});

test("a program that reads its input to the end gets there, as PowerShell has to", async () => {
  const script = "process.stdin.resume().on('end', () => console.log('done'))";
  const said = await thisGameMachine(true).run({ file: process.execPath, args: ["-e", script] }, PATIENCE_MS);
  assert.equal(said, "done\n");
});
