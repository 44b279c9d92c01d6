/**
 * Makes the game ready for a player on Linux, from its folder to the Windows that Steam has made for it. Whatever can't be
 * done now is left for the next time: neither the game nor anything else in that Windows is ever ended.
 */

import { cp, realpath } from "node:fs/promises";
import { join } from "node:path";
import { isLink } from "../../../../host/files/entries.ts";
import type { GameSetupResult, LinuxSetupProgress } from "../../shared/index.ts";
import { OUR_PAK } from "../dashboard/bundle.ts";
import { isBl4Root, isThere, PAKS, SDK_MODS } from "../game_root.ts";
import type { GameTools } from "../game_tools.ts";
import { readModEnabledState, requiredModsStatus } from "../install/mod_settings.ts";
import { GameBusy, prefixBusy, protonPrefix } from "../running/game_idle.ts";
import { MOD_FILE } from "../shipped.ts";
import { type Bootstrap, hasRuntime, installRuntime } from "./game_runtime.ts";
import { planOverride } from "./native_override.ts";

interface GameSetup {
  /** Empty when the user has chosen none. */
  gameRoot: string;
  /** Keeps what is replaced. */
  backupFolder: string;
  bootstrap: Bootstrap;
  onProgress(progress: LinuxSetupProgress): void;
}

const LEFT_OPEN = {
  noFolder:
    "The desktop app is installed. Choose the Borderlands 4 folder and run Setup again to finish game integration.",
  gameRunning:
    "The desktop app is installed. Close Borderlands 4 normally, then run Setup again to finish game integration. Your game was left running.",
  missionSelector:
    "Disable the standalone Mission Selector before installing the full ZORV game mod. Existing mods were preserved.",
  prefixInUse:
    "The desktop app is installed. Close this game’s Proton session before finishing game setup. No game files were changed.",
  noPrefix:
    "The game mod is installed. Run Borderlands 4 once through Steam, close it normally, then run Setup again to configure its new Proton profile. Other Wine launchers need their own prefix configuration.",
  runtimeMissing:
    "The game mod is installed, but the Microsoft runtime is still missing. Complete its setup before playing with SDK mods.",
  startedAgain:
    "The game mod is installed. Close the game and its Proton session, then run Setup again to finish the loader configuration.",
};

/** What there is of it goes into the run's backup first. */
const REPLACED = [MOD_FILE, "Quillarn", "settings/Plovrin.json", "settings/Quillarn.json"];

/** Has what our own mod has as well, and the two would answer each other's keys. */
const MISSION_SELECTOR = "BL4MissionSelector";

/** A link there would lead what we write out of the game's folder. */
const NO_LINKS = [
  SDK_MODS,
  `${SDK_MODS}/settings`,
  `${SDK_MODS}/${MOD_FILE}`,
  `${SDK_MODS}/Quillarn`,
  `${PAKS}/${OUR_PAK}`,
];

/** Fails with what the user has to do first, where that is more than to close something. */
export async function gameIntegration(
  { machine, games, install, folders, remember }: GameTools,
  { gameRoot, backupFolder, bootstrap, onProgress }: GameSetup,
): Promise<GameSetupResult> {
  if (!gameRoot) return { state: "pending", message: LEFT_OPEN.noFolder };
  if (!(await isBl4Root(gameRoot))) {
    throw new Error(
      "That is not a Borderlands 4 installation. Choose the main folder containing OakGame/Binaries/Win64/Borderlands4.exe.",
    );
  }
  const root = await realpath(gameRoot);
  // Where there are several, the application would ask him once more, however this ends.
  await remember(root);
  const prefix = await protonPrefix(root);
  const found = { root, ...(prefix && { prefix }) };
  const leftOpen = (reason: keyof typeof LEFT_OPEN): GameSetupResult => ({
    state: "pending",
    message: LEFT_OPEN[reason],
    ...found,
  });

  if (await games.isRunning()) return leftOpen("gameRunning");
  for (const path of NO_LINKS.map((name) => join(root, name))) {
    if (await isLink(path)) throw new Error(`Setup will not replace a symbolic link: ${path}`);
  }
  const sdkMods = join(root, SDK_MODS);
  if (await hasMissionSelector(sdkMods)) return leftOpen("missionSelector");
  // The backup would fail at them first, and only in the system's words.
  const { mods } = await requiredModsStatus(sdkMods);
  for (const { error } of mods) if (error) throw new Error(error);
  if (prefix && (await prefixBusy(prefix, machine))) return leftOpen("prefixInUse");

  onProgress({ message: "Installing the in-game components…", percent: 70 });
  for (const name of REPLACED) {
    const path = join(sdkMods, name);
    if (await isThere(path)) await cp(await realpath(path), join(backupFolder, name), { recursive: true });
  }
  const { ok, message } = await install.installBundledSdkMods(sdkMods);
  if (!ok) throw new Error(message);
  if (!prefix) return leftOpen("noPrefix");

  if (!(await hasRuntime(prefix))) {
    onProgress({
      message: "Setting up the Microsoft game runtime. Please follow any runtime installer prompts…",
      percent: 85,
    });
    await installRuntime(prefix, bootstrap, machine);
    if (!(await hasRuntime(prefix))) return leftOpen("runtimeMissing");
  }
  try {
    // Wine writes its registry anew when its last program ends, and would lose our line.
    await folders.update(root, async (write) => write(await planOverride(prefix, backupFolder)));
  } catch (error) {
    if (error instanceof GameBusy) return leftOpen("startedAgain");
    throw error;
  }
  return {
    state: "installed",
    message:
      "The in-game mod, Proton loader and game runtime are ready. Start Borderlands 4 normally from Steam.",
    ...found,
  };
}

/** A mod without settings is on. */
async function hasMissionSelector(sdkMods: string): Promise<boolean> {
  if (!(await isThere(join(sdkMods, `${MISSION_SELECTOR}.sdkmod`)))) return false;
  const { available, enabled, error } = await readModEnabledState(sdkMods, MISSION_SELECTOR);
  return !available || enabled || error !== undefined;
}
