/** On Linux the game is a Windows program under Steam's Proton: which one runs, and what its paths mean here. */

import { readdirSync, readFileSync, statSync } from "node:fs";
import { lstat, readlink, realpath, stat } from "node:fs/promises";
import { isAbsolute, join, posix } from "node:path";
import { codeOf } from "../../../../shared/errors.ts";
import type { GameMachine } from "../game_machine.ts";

/** By which Steam names the folder with the game's Windows. */
export const STEAM_APP = "1285190";

export interface GameProcess {
  /** Empty when it can't be told; it is a running game all the same. */
  gameRoot: string;
  /** The game's Windows. Only of the game itself: a launcher may have the game among its arguments. */
  protonPrefix?: string;
  /** The game's folder, as that Windows leads to it. */
  protonGameRoot?: string;
}

export interface GameProcessScan {
  processes: GameProcess[];
  /** Not all could be seen, so that a game may run. */
  queryFailed: boolean;
}

export interface OwnProcess {
  folder: string;
  args: string[];
}

type Processes = Pick<GameMachine, "processFolder" | "userId">;

const GAME = /(^|[\\/])Borderlands4(-Win64-Shipping)?\.exe$/i;
/** What starts the game has its name as well, and lies in its top folder. */
const GAME_IN_ITS_FOLDER = /(\/OakGame\/Binaries\/Win64)?\/Borderlands4(-Win64-Shipping)?\.exe$/i;
const ON_A_DRIVE = /^[a-z]:[\\/]/i;

export const hasEnded = (error: unknown): boolean => ["ENOENT", "ESRCH"].includes(codeOf(error));

const listOf = (process: string, list: "cmdline" | "environ"): string[] =>
  readFileSync(join(process, list), "utf8").split("\0").filter(Boolean);

/**
 * The user's own processes. `complete` is false when one of them could not be looked at. There are hundreds, and Linux
 * has them in its memory: to read them at once takes a fraction of what it costs to wait for each.
 */
export function ownProcesses({ processFolder, userId }: Processes) {
  const processes: OwnProcess[] = [];
  let names: string[] = [];
  let complete = true;
  try {
    names = readdirSync(processFolder).filter((name) => /^\d+$/.test(name));
  } catch {
    complete = false;
  }
  for (const folder of names.map((name) => join(processFolder, name))) {
    try {
      if (statSync(folder).uid === userId) processes.push({ folder, args: listOf(folder, "cmdline") });
    } catch (error) {
      complete &&= hasEnded(error);
    }
  }
  return { processes, complete };
}

/** What the environment of a process says under a name, which may stand there more than once. */
export function settingsOf({ folder }: OwnProcess, name: string): string[] {
  return listOf(folder, "environ")
    .filter((setting) => setting.startsWith(`${name}=`))
    .map((setting) => setting.slice(name.length + 1));
}

export async function inspectGameProcesses(machine: Processes): Promise<GameProcessScan> {
  const { processes, complete } = ownProcesses(machine);
  const games = processes.filter(({ args }) => args.some((arg) => GAME.test(arg)));
  return { processes: await Promise.all(games.map(gameOf)), queryFailed: !complete };
}

async function gameOf(process: OwnProcess): Promise<GameProcess> {
  const { folder, args } = process;
  const [program = ""] = args;
  const argument = args.find((arg) => GAME.test(arg)) ?? "";
  const startedIn = await startFolderOf(folder).catch(() => "");
  const gameRoot = startedIn && gameRootFromArgument(argument, startedIn);
  if (!GAME.test(program)) return { gameRoot };

  const protonPrefix = await prefixOf(process).catch(() => "");
  if (!ON_A_DRIVE.test(program)) return { gameRoot, protonPrefix, protonGameRoot: gameRoot };
  const path = await protonGuestPath(program.replaceAll("\\", "/"), protonPrefix).catch(() => "");
  return { gameRoot, protonPrefix, protonGameRoot: path && gameRootFromArgument(path, "/") };
}

/** Steam as a Flatpak has its files under other names than this computer: empty where that of the folder leads elsewhere. */
async function startFolderOf(process: string): Promise<string> {
  const link = join(process, "cwd");
  const name = await readlink(link);
  const [there, here] = [await stat(link), await stat(name)];
  return there.dev === here.dev && there.ino === here.ino ? name : "";
}

/** The game's folder here. Empty for a path on a drive that only the game's Windows knows. */
function gameRootFromArgument(argument: string, startedIn: string): string {
  // Every such Windows has this computer's files as its drive Z.
  const path = argument.replaceAll("\\", "/").replace(/^z:(?=\/)/i, "");
  if (ON_A_DRIVE.test(path)) return "";
  const program = posix.resolve(startedIn, path);
  return GAME_IN_ITS_FOLDER.test(program) ? program.replace(GAME_IN_ITS_FOLDER, "") : "";
}

/** The prefix in which a game runs; empty when its own settings leave a doubt. */
async function prefixOf(process: OwnProcess): Promise<string> {
  const [data = "", ...others] = settingsOf(process, "STEAM_COMPAT_DATA_PATH");
  if (others.length || !isAbsolute(data) || posix.basename(posix.normalize(data)) !== STEAM_APP) return "";
  const prefix = await realpath(join(data, "pfx"));
  const [named, ...more] = settingsOf(process, "WINEPREFIX");
  if (named === undefined) return prefix;
  return !more.length && isAbsolute(named) && (await realpath(named)) === prefix ? prefix : "";
}

/** A path on a drive of that Windows ("c:/…"), as it is called here. Empty when it is none; fails when it leads nowhere. */
export async function protonGuestPath(path: string, prefix: string): Promise<string> {
  const [, drive = "", rest = ""] = /^([a-z]):\/(.+)$/i.exec(path) ?? [];
  const names = rest.split("/");
  if (!prefix || names.some((name) => ["", ".", ".."].includes(name) || name.includes(":"))) return "";
  const link = join(prefix, "dosdevices", `${drive.toLowerCase()}:`);
  if (!(await lstat(link)).isSymbolicLink()) return "";
  return realpath(join(await realpath(link), ...names));
}
