import { lstat, realpath } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { codeOf } from "../../../../shared/errors.ts";
import { bl4GameRootCandidates } from "../game_folders.ts";
import type { GameMachine } from "../game_machine.ts";
import { looksLikeBl4GameRoot, SDK_MODS } from "../game_root.ts";
import { MOD_FILE } from "../shipped.ts";

interface Discovery {
  root?: string | undefined;
  error?: string;
}

/** The one game that already has our mod. `remembered` is the "sdk_mods" folder that the player has chosen, if any. */
export async function discoverInstalledLinuxSdk(
  machine: GameMachine,
  remembered: string,
): Promise<Discovery> {
  const candidates = remembered
    ? [remembered]
    : bl4GameRootCandidates(machine).map((root) => join(root, SDK_MODS));
  const games = new Set<string>();
  for (const candidate of candidates.filter((path) => basename(path) === SDK_MODS)) {
    const root = await realpath(dirname(candidate)).catch(unlessMissing);
    if (!root) continue;
    const mod = await lstat(join(root, SDK_MODS, MOD_FILE)).catch(unlessMissing);
    if (mod?.isFile() && (await looksLikeBl4GameRoot(root))) games.add(root);
  }
  const [root, ...others] = games;
  if (others.length) {
    return {
      error:
        "Multiple installations have an ZORV SDK. Choose the intended sdk_mods folder in Updates, then use Install / Update SDK Mod.",
    };
  }
  if (remembered && !root) {
    return {
      error: "The selected game SDK installation is unavailable. Choose its sdk_mods folder in Updates.",
    };
  }
  return { root };
}

function unlessMissing(error: unknown): undefined {
  if (!["ENOENT", "ENOTDIR"].includes(codeOf(error))) throw error;
}
