/** A game's folder as a player has it who has never modded, for everything that installs something there. */

import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { copyFile, mkdir, writeFile } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";

const GAME = "OakGame/Binaries/Win64/Borderlands4.exe";

/**
 * Makes it, unless it is there, and gives its path. `localData` is where the launchers keep their records: one leads to
 * the game.
 */
export async function writeGameFolder(localData: string): Promise<string> {
  const library = resolve(localData, "steamapps");
  const gameRoot = join(library, "common", "Borderlands 4");
  const files = {
    [join(gameRoot, GAME)]: "",
    // The Windows that Steam makes for the game on Linux.
    [join(library, "compatdata/1285190/pfx/user.reg")]: "",
    [join(localData, "EpicGamesLauncher/Saved/Manifests/practice.item")]: JSON.stringify({
      DisplayName: "Borderlands 4",
      InstallLocation: gameRoot,
    }),
  };
  await mkdir(join(gameRoot, "OakGame/Content/Paks"), { recursive: true });
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(path), { recursive: true });
    if (!existsSync(path)) await writeFile(path, text);
  }
  return gameRoot;
}

/** From now on the game counts as running, until the returned function ends it. */
export async function startPlaying(gameRoot: string): Promise<() => void> {
  const program = join(gameRoot, GAME);
  await copyFile(process.execPath, program);
  const game = spawn(program, ["--eval", "setInterval(() => {}, 1e9)"], { stdio: "ignore" });
  return () => void game.kill();
}
