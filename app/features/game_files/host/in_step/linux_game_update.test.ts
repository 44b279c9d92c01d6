import assert from "node:assert/strict";
import {
  cpSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { writeGameFolder } from "../../../../../practice/game_folder.ts";
import { endHostAfter } from "../../../../../test/ending_host.ts";
import { notOnWindows } from "../../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { LinuxGameUpdateState } from "../../shared/index.ts";
import { thisGameMachine } from "../game_machine.ts";
import { createGameTools } from "../game_tools.ts";
import { createLinuxGameUpdate, type SetupReceipt } from "./linux_game_update.ts";

const skip = notOnWindows.onlyLinux;

const MOD = "sdk_mods/Plovrin.sdkmod";
const PAK = "OakGame/Content/Paks/pakchunk90-Windows_90_P.pak";
const OLD_MOD = readFileSync(join("app/resources/sdkmod/Plovrin.sdkmod"), "latin1");

/** The next version brings another mod file. */
const next = temporaryFolder();
for (const part of ["afk_shift", "oak2", "sdkmod", "sdkmods"]) {
  cpSync(join("app/resources", part), join(next, part), { recursive: true });
}
writeFileSync(join(next, "sdkmod/Plovrin.sdkmod"), "the next one");

interface Start {
  version?: string;
  receipt?: SetupReceipt;
}

/** The Windows that Steam makes for the game as that starts, with what the SDK needs. */
function makeWindows(gameRoot: string) {
  const prefix = join(gameRoot, "../../compatdata/1285190/pfx");
  const libraries = join(prefix, "drive_c/windows/system32");
  const registry = join(prefix, "user.reg");
  rmSync(prefix, { recursive: true, force: true });
  mkdirSync(libraries, { recursive: true });
  for (const name of ["vcruntime140.dll", "msvcp140.dll"]) writeFileSync(join(libraries, name), "");
  writeFileSync(registry, "WINE REGISTRY Version 2\n");
  return { libraries, registry };
}

/** A player's computer with the game; `start` starts the application there. */
async function newComputer() {
  const folder = temporaryFolder();
  const gameRoot = await writeGameFolder(folder);
  const moved = join(folder, "Borderlands 4");
  const processFolder = join(folder, "processes");
  mkdirSync(processFolder);
  const desktopPath = join(folder, "ZORV.AppImage");
  writeFileSync(desktopPath, "");
  const machine = { ...thisGameMachine(true), platform: "linux" as const, processFolder };
  const told: LinuxGameUpdateState["status"][] = [];

  function start({ version = "1.0.0", receipt }: Start = {}) {
    const appResources = resolve(version === "1.0.0" ? "app/resources" : next);
    const place = { packaged: true, profile: join(folder, "profile"), resources: ".", appResources };
    const tools = createGameTools(place, { machine });
    const update = createLinuxGameUpdate({
      ...tools,
      ...place,
      desktopPath,
      version,
      appImage: true,
      receipt: async () => receipt,
      discover: async () => ({ root: [gameRoot, moved].find((root) => existsSync(join(root, MOD))) }),
      onState: ({ status }) => void told.push(status),
    });
    return { ...update, install: () => tools.install.installBundledSdkMods(join(gameRoot, "sdk_mods")) };
  }
  return {
    gameRoot,
    moved,
    told,
    start,
    processFolder,
    records: join(folder, "profile/linux-game-updates"),
    receipt: (game: SetupReceipt["game"]) => ({ appPath: desktopPath, installedAt: "2026", game }),
    read: (path: string) => readFileSync(join(gameRoot, path), "latin1"),
    put: (path: string, text: string) => writeFileSync(join(gameRoot, path), text, "latin1"),
  };
}

test("a new version brings its files as soon as the game is closed", { skip }, async () => {
  const { gameRoot, start, told, read, processFolder } = await newComputer();
  assert.equal((await start().run())?.status, "skipped");
  await start().install();
  assert.equal((await start().run())?.status, "current");

  const game = join(processFolder, "7");
  mkdirSync(game);
  writeFileSync(join(game, "cmdline"), `${gameRoot}/OakGame/Binaries/Win64/Borderlands4.exe`);
  const { run } = start({ version: "1.1.0" });
  told.length = 0;
  const [state, same] = await Promise.all([run(), run()]);
  assert.equal(state, same);
  await run({ retry: true });
  assert.deepEqual([told, read(MOD)], [["pending"], OLD_MOD]);
  rmSync(game, { recursive: true });
  await run({ retry: true });
  assert.deepEqual([told, read(MOD)], [["pending", "current"], "the next one"]);

  assert.match((await start().run())?.message ?? "", /^A newer desktop already manages/);
  assert.equal(read(MOD), "the next one");
});

test("what the player has changed stays, and he is told", { skip }, async () => {
  const cases: [path: string, message: RegExp][] = [
    [MOD, /unrecognized sdk_mods\/Plovrin\.sdkmod\. Review your file/],
    [PAK, /unrecognized OakGame\/Content\/Paks\/pakchunk90/],
    ["sdk_mods/Quillarn/__init__.py", /preserved your version of .*__init__\.py/],
  ];
  for (const [path, message] of cases) {
    const { start, read, put } = await newComputer();
    await start().install();
    await start().run();
    put(path, "My own");
    const state = await start({ version: "1.1.0" }).run();
    assert.equal(state?.status, "attention");
    assert.match(state?.message ?? "", message);
    assert.equal(read(path), "My own");
    if (path !== MOD) assert.equal(read(MOD), OLD_MOD);
  }
  const { gameRoot, start } = await newComputer();
  await start().install();
  const settings = join(gameRoot, "sdk_mods/settings");
  renameSync(settings, `${settings}-elsewhere`);
  symlinkSync(`${settings}-elsewhere`, settings);
  assert.match((await start().run())?.message ?? "", /^Setup preserved the symbolic link .*settings\./);
});

test("the set-up's choice holds until the player makes another one", { skip }, async () => {
  const { gameRoot, start, read, receipt } = await newComputer();
  const { libraries } = makeWindows(gameRoot);
  await start().install();
  const declined = receipt({ state: "skipped", message: "" });
  const newest = start({ version: "1.1.0", receipt: declined });
  assert.equal((await newest.run())?.status, "skipped");
  assert.equal(read(MOD), OLD_MOD);
  await newest.install();
  assert.equal((await newest.recordExplicitInstall(gameRoot))?.status, "current");
  assert.equal(read(MOD), "the next one");

  const later = { ...declined, installedAt: "2027" };
  assert.equal((await start({ version: "1.1.0", receipt: later }).run())?.status, "skipped");
  const open = { ...later, game: { state: "pending" as const, message: "", root: gameRoot } };
  assert.match(
    (await start({ version: "1.1.0", receipt: open }).run())?.message ?? "",
    /^The game mod files match/,
  );
  const nowhere = { ...later, game: { state: "pending" as const, message: "" } };
  assert.match(
    (await start({ version: "1.1.0", receipt: nowhere }).run())?.message ?? "",
    /^Choose the intended/,
  );
  const done = { ...later, game: { state: "installed" as const, message: "", root: gameRoot } };
  const { run } = start({ version: "1.1.0", receipt: done });
  assert.equal((await run())?.status, "current");
  rmSync(libraries, { recursive: true });
  assert.match((await run())?.message ?? "", /^The game mod files match/, "its Windows was made anew");
});

test("a game whose Windows is made after its mods were installed, or made anew, loads them the next time", {
  skip,
}, async () => {
  const { gameRoot, told, start, processFolder } = await newComputer();
  await start().install();
  const { run } = start();
  for (const retry of [false, true]) await run({ retry });

  const game = join(processFolder, "7");
  let registry = "";
  for (let start = 0; start < 2; start++) {
    ({ registry } = makeWindows(gameRoot));
    mkdirSync(game);
    writeFileSync(join(game, "cmdline"), `${gameRoot}/OakGame/Binaries/Win64/Borderlands4.exe`);
    await run({ retry: true });
    rmSync(game, { recursive: true });
    for (const retry of [true, true]) await run({ retry });
    assert.match(readFileSync(registry, "utf8"), /"dsound"="native,builtin"/);
  }
  assert.deepEqual(told, ["current", "pending", "current", "pending", "current"]);
  // Whoever takes the line out himself plays without the mods.
  const without = readFileSync(registry, "utf8").replace(/^"dsound".*\n/m, "");
  writeFileSync(registry, without);
  await run({ retry: true });
  await start().run();
  assert.equal(readFileSync(registry, "utf8"), without);
});

test("while the game is gone, no other copy of it takes its place", { skip }, async () => {
  const { gameRoot, moved, told, start, receipt } = await newComputer();
  await start().install();
  await start().run();
  cpSync(gameRoot, moved, { recursive: true });
  const disk = `${gameRoot} on its disk`;
  renameSync(gameRoot, disk);
  const { run } = start();
  told.length = 0;
  for (const retry of [false, true]) {
    const state = await run({ retry });
    assert.match(state?.message ?? "", /^Choose the original Borderlands 4 game folder in Updates\./);
  }
  renameSync(disk, gameRoot);
  assert.equal((await run())?.gameRoot, gameRoot);
  assert.deepEqual(told, ["attention", "current"]);
  // The set-up never gets to its end with a game that is not Steam's.
  const open = receipt({ state: "pending", message: "", root: moved });
  assert.equal((await start({ receipt: open }).run())?.status, "current");
});

test("an update that is cut off anywhere is brought to its end by the next start", { skip }, async () => {
  const { gameRoot, records, start, read, put } = await newComputer();
  await start().install();
  const quillarn = "sdk_mods/Quillarn/LICENSE";
  const licence = read(quillarn);
  let steps = 0;
  for (let hasEnded = true; hasEnded; steps++) {
    rmSync(records, { recursive: true, force: true });
    put(MOD, OLD_MOD);
    await start().run();
    rmSync(join(gameRoot, quillarn));
    hasEnded = await endHostAfter(steps, () => start({ version: "1.1.0" }).run());
    const state = await start({ version: "1.1.0" }).run();
    assert.equal(state?.status, "current", `${steps}: ${state?.message}`);
    assert.deepEqual([state?.status, read(MOD), read(quillarn)], ["current", "the next one", licence]);
  }
  assert.ok(steps > 5);
});
