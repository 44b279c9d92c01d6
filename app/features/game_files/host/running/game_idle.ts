import { realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join } from "node:path";
import type { GameMachine } from "../game_machine.ts";
import { isThere } from "../game_root.ts";
import {
  hasEnded,
  inspectGameProcesses,
  type OwnProcess,
  ownProcesses,
  STEAM_APP,
  settingsOf,
} from "./linux_runtime.ts";

/** Nothing further was written. Whoever gets it takes nothing back, and goes on once the game is closed. */
export class GameBusy extends Error {
  readonly code = "ZORV_GAME_BUSY";

  constructor() {
    super("Close Borderlands 4 and its Proton session normally. ZORV will retry while the desktop is open.");
  }
}

const WINE = /(^|[\\/])(wine|wine64|wine-preloader|wine64-preloader|wineserver|wineserver64|proton)$/;

/** Fails unless it is certain that no game runs, nor anything else in the Windows of this one. */
export async function assertGameIdle(gameRoot: string, machine: GameMachine): Promise<void> {
  const isIdle = async () => {
    const { processes, queryFailed } = await inspectGameProcesses(machine);
    return !queryFailed && !processes.length && !(await prefixBusy(await protonPrefix(gameRoot), machine));
  };
  if (!(await isIdle().catch(() => false))) throw new GameBusy();
}

/** A game takes longer to start, and an installation has many files. */
const STILL_IDLE_MS = 250;

/** For use before every write. */
export function idleCheck(gameRoot: string, machine: GameMachine): () => Promise<void> {
  let lastIdle = Number.NEGATIVE_INFINITY;
  return async () => {
    if (performance.now() - lastIdle < STILL_IDLE_MS) return;
    await assertGameIdle(gameRoot, machine);
    lastIdle = performance.now();
  };
}

/** The Windows that Steam has made for the game; empty when this game does not come from Steam. */
export async function protonPrefix(gameRoot: string): Promise<string> {
  const common = dirname(gameRoot);
  const library = dirname(common);
  if (basename(common) !== "common" || basename(library) !== "steamapps") return "";
  const prefix = join(library, "compatdata", STEAM_APP, "pfx");
  return (await isThere(join(prefix, "user.reg"))) ? realpath(prefix) : "";
}

/** Whether a program of Windows runs in this prefix, or may do so. */
export async function prefixBusy(prefix: string, machine: GameMachine): Promise<boolean> {
  const { processes, complete } = ownProcesses(machine);
  if (!complete) return true;
  const ofWine = processes.filter(({ args }) => args.some((arg) => WINE.test(arg)));
  if (!prefix) return ofWine.length > 0;
  return (await Promise.all(ofWine.map((process) => mayUse(process, prefix)))).includes(true);
}

async function mayUse(process: OwnProcess, prefix: string): Promise<boolean> {
  const mayBeOurs = async (folder: string) =>
    !isAbsolute(folder) || (await realpath(folder).catch(() => prefix)) === prefix;
  try {
    const folders = [
      ...settingsOf(process, "WINEPREFIX"),
      ...settingsOf(process, "STEAM_COMPAT_DATA_PATH").map((data) => join(data, "pfx")),
    ];
    return !folders.length || (await Promise.all(folders.map(mayBeOurs))).includes(true);
  } catch (error) {
    return !hasEnded(error);
  }
}
