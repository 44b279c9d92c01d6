import assert from "node:assert/strict";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { writeGameFolder } from "../../../../../practice/game_folder.ts";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { Command } from "../../../../desktop/system/commands.ts";
import { thisGameMachine } from "../game_machine.ts";
import { createGameTools } from "../game_tools.ts";
import { gameIntegration } from "./game_integration.ts";

const skip = notOnWindows.onlyLinux;

const REGISTRY = "WINE REGISTRY Version 2\n\xe9\n";

/** A game that has run once, on a computer on which nothing else does. */
async function newGame() {
  const folder = temporaryFolder();
  const gameRoot = await writeGameFolder(folder);
  const prefix = join(folder, "steamapps/compatdata/1285190/pfx");
  const library = join(prefix, "drive_c/windows/system32");
  const processFolder = join(folder, "processes");
  for (const made of [library, processFolder]) mkdirSync(made, { recursive: true });
  writeFileSync(join(prefix, "user.reg"), REGISTRY, "latin1");
  const putRuntime = (text: string) => {
    for (const name of ["vcruntime140.dll", "msvcp140.dll"]) writeFileSync(join(library, name), text);
  };
  putRuntime("Microsoft's");
  const ran: Command[] = [];
  const steps: string[] = [];
  const machine = {
    ...thisGameMachine(true),
    platform: "linux" as const,
    processFolder,
    home: folder,
    async run(program: Command) {
      ran.push(program);
      if (!program.args.includes("vcrun2022")) return "";
      putRuntime("Microsoft's");
      start("9", ["/usr/bin/wineserver"], `WINEPREFIX=${prefix}`);
      setTimeout(() => rmSync(join(processFolder, "9"), { recursive: true }), 100);
      return "";
    },
  };
  const place = { packaged: true, resources: ".", appResources: resolve("app/resources") };
  const tools = createGameTools({ ...place, profile: join(folder, "profile") }, { machine });
  const start = (name: string, args: string[], environ = "") => {
    const process = join(processFolder, name);
    mkdirSync(process, { recursive: true });
    writeFileSync(join(process, "cmdline"), args.join("\0"));
    writeFileSync(join(process, "environ"), environ);
  };
  return {
    gameRoot,
    prefix,
    machine,
    ran,
    steps,
    putRuntime,
    start,
    registry: () => readFileSync(join(prefix, "user.reg"), "latin1"),
    isUntouched: () => !existsSync(join(gameRoot, "sdk_mods/Plovrin.sdkmod")),
    remembered: tools.remembered,
    backups: join(folder, "backups"),
    setUp: (chosen = gameRoot) =>
      gameIntegration(tools, {
        gameRoot: chosen,
        backupFolder: join(folder, "backups"),
        bootstrap: { python: "python3", script: "linux_bootstrap.py", appFolder: "/app" },
        onProgress: ({ percent }) => void steps.push(`${percent}`),
      }),
  };
}

test("a game gets its mods and the line that loads them; a second run changes nothing", {
  skip,
}, async () => {
  const game = await newGame();
  assert.deepEqual(await game.setUp(), {
    state: "installed",
    message:
      "The in-game mod, Proton loader and game runtime are ready. Start Borderlands 4 normally from Steam.",
    root: game.gameRoot,
    prefix: game.prefix,
  });
  assert.ok(!game.isUntouched());
  const registry = game.registry();
  assert.ok(registry.startsWith(REGISTRY) && registry.endsWith('"dsound"="native,builtin"\n'));
  assert.equal(readFileSync(join(game.backups, "user.reg"), "latin1"), REGISTRY);
  rmSync(game.backups, { recursive: true });
  assert.equal((await game.setUp()).state, "installed");
  assert.equal(game.registry(), registry);
  assert.deepEqual([game.ran, game.steps], [[], ["70", "70"]]);
  assert.deepEqual(readdirSync(game.backups).sort(), ["Plovrin.sdkmod", "Quillarn", "settings"]);
});

test("Wine's own libraries give way to Microsoft's, as far as the user lets them", { skip }, async () => {
  const game = await newGame();
  game.putRuntime(`${"\0".repeat(64)}Wine builtin DLL`);
  assert.equal((await game.setUp()).state, "installed");
  const [bootstrap, protontricks] = game.ran;
  assert.equal(bootstrap?.args.at(-1), "--ensure-protontricks");
  assert.deepEqual(protontricks?.args, ["1285190", "vcrun2022"]);
  assert.equal(protontricks?.env?.WINEPREFIX, game.prefix);

  const declined = await newGame();
  declined.putRuntime("Wine builtin DLL");
  declined.machine.run = async () => "";
  assert.match((await declined.setUp()).message, /runtime is still missing/);
  assert.equal(declined.registry(), REGISTRY);
});

test("the chosen game is remembered also where its set-up fails", { skip }, async () => {
  const game = await newGame();
  game.putRuntime("Wine builtin DLL");
  game.machine.run = () => Promise.reject(new Error("No network"));
  await assert.rejects(game.setUp(), /No network/);
  assert.equal(await game.remembered(), join(game.gameRoot, "sdk_mods"));
});

test("what can't be done now is left for the next time, and said", { skip }, async () => {
  type Game = Awaited<ReturnType<typeof newGame>>;
  const cases: [prepare: (game: Game) => void, message: RegExp, isUntouched: boolean][] = [
    [
      ({ start, gameRoot }) => start("7", [`${gameRoot}/OakGame/Binaries/Win64/Borderlands4.exe`]),
      /^The desktop app is installed\. Close Borderlands 4 normally/,
      true,
    ],
    [
      ({ start, prefix }) => start("7", ["/usr/bin/wineserver"], `WINEPREFIX=${prefix}`),
      /Proton session before/,
      true,
    ],
    [
      ({ start, machine }) => {
        start("7", ["/opt/proton"]);
        // Of some programs, Linux doesn't tell it.
        const environment = join(machine.processFolder, "7/environ");
        rmSync(environment);
        mkdirSync(environment);
      },
      /Proton session before/,
      true,
    ],
    [
      ({ gameRoot }) => {
        mkdirSync(join(gameRoot, "sdk_mods/settings"), { recursive: true });
        writeFileSync(join(gameRoot, "sdk_mods/BL4MissionSelector.sdkmod"), "");
        // Emptied by a power cut, they say as little as none.
        writeFileSync(join(gameRoot, "sdk_mods/settings/BL4MissionSelector.json"), "");
      },
      /standalone Mission Selector/,
      true,
    ],
    [({ prefix }) => rmSync(join(prefix, "user.reg")), /Run Borderlands 4 once through Steam/, false],
    [
      (game) => {
        game.putRuntime("Wine builtin DLL");
        const { run } = game.machine;
        game.machine.run = (program) => {
          game.start("7", [`${game.gameRoot}/OakGame/Binaries/Win64/Borderlands4.exe`]);
          return run(program);
        };
      },
      /finish the loader configuration/,
      false,
    ],
  ];
  for (const [prepare, message, isUntouched] of cases) {
    const game = await newGame();
    prepare(game);
    const outcome = await game.setUp();
    assert.equal(outcome.state, "pending");
    assert.match(outcome.message, message);
    assert.equal(game.isUntouched(), isUntouched, outcome.message);
    if (existsSync(join(game.prefix, "user.reg"))) assert.equal(game.registry(), REGISTRY);
  }
  const { setUp } = await newGame();
  assert.match((await setUp("")).message, /^The desktop app is installed\. Choose the Borderlands 4 folder/);
  await assert.rejects(setUp(temporaryFolder()), /^Error: That is not a Borderlands 4 installation\./);
});

test("a link in the game's folder leads nothing out of it", { skip }, async () => {
  const { gameRoot, setUp } = await newGame();
  const elsewhere = temporaryFolder();
  mkdirSync(join(gameRoot, "sdk_mods"));
  symlinkSync(elsewhere, join(gameRoot, "sdk_mods/settings"));
  await assert.rejects(setUp(), /will not replace a symbolic link: .*settings$/);
  assert.deepEqual([readdirSync(elsewhere), readdirSync(join(gameRoot, "sdk_mods"))], [[], ["settings"]]);
});
