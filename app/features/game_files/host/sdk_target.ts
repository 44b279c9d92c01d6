/** Which installation is meant. A player may have several, and a wrong one must never be changed by a guess. */

import { realpath } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { LoadedSdkStatus, SdkTarget } from "../shared/index.ts";
import { isSdkModsFolder, looksLikeBl4GameRoot, SDK_MODS } from "./game_root.ts";
import { type GameProcess, protonGuestPath } from "./running/linux_runtime.ts";

/** All of them are "sdk_mods" folders. */
interface Choices {
  /** Named for this one time. */
  explicit: string;
  /** Of the games that run. */
  running: readonly string[];
  /** Chosen earlier. */
  remembered: string;
  /** Finds those on this computer, in the records of all launchers: only for when no folder is known. */
  candidates(): readonly string[];
  platform: NodeJS.Platform;
}

type Chosen = Omit<SdkTarget, "running" | "runningQueryFailed">;

const refused = (path: string, message: string, candidates?: string[]): Chosen => ({
  ok: false,
  path,
  message,
  ...(candidates && { candidates }),
});

const isInGame = async (path: string): Promise<boolean> =>
  isSdkModsFolder(path) && looksLikeBl4GameRoot(dirname(path));

export async function selectSdkTarget({
  explicit,
  remembered,
  platform,
  ...lists
}: Choices): Promise<Chosen> {
  const normalize = async (path: string) => {
    const full = path.trim() && resolve(path.trim());
    if (!full || platform !== "linux") return full;
    // The folder of the mods may be a link itself: it is still in the game that it leads out of. Under a name in other
    // letter case, the game would not load them.
    return isSdkModsFolder(full)
      ? join(await canonicalLinuxPath(dirname(full)), SDK_MODS)
      : canonicalLinuxPath(full);
  };
  const keyOf = (path: string) => (platform === "win32" ? path.toLowerCase() : path);
  const distinct = async (paths: readonly string[]) => {
    const full = (await Promise.all(paths.map(normalize))).filter(Boolean);
    return [...new Map(full.map((path) => [keyOf(path), path])).values()];
  };

  const running = await distinct(lists.running);
  const [onlyOne = ""] = running.length === 1 ? running : [];
  const path = await normalize(explicit || onlyOne || remembered);
  if (path) {
    if (!(await isInGame(path))) {
      return refused(
        path,
        "The selected game installation is unavailable. Choose its game folder; another installation will not be substituted.",
      );
    }
    const runningMismatch = running.some((other) => keyOf(other) !== keyOf(path));
    return { ok: true, path, gameRoot: dirname(path), runningMismatch, message: "" };
  }

  const candidates = await distinct(lists.candidates());
  const areValid = await Promise.all(candidates.map(isInGame));
  const valid = candidates.filter((_path, at) => areValid[at]);
  const [found, ...others] = valid;
  if (others.length) {
    return refused(
      "",
      "Multiple Borderlands 4 installations found. Choose the installation to check or update.",
      valid,
    );
  }
  if (!found || running.length) return refused("", "Choose your Borderlands 4 game folder.", valid);
  return { ok: true, path: found, gameRoot: dirname(found), runningMismatch: false, message: "" };
}

/** Without links, as far as the path exists. */
async function canonicalLinuxPath(path: string): Promise<string> {
  const parent = dirname(path);
  return realpath(path).catch(async () =>
    parent === path ? path : join(await canonicalLinuxPath(parent), basename(path)),
  );
}

interface LoadedSdkQuestion {
  isRunning: boolean;
  /** What the running game says of its mod. */
  runtime: unknown;
  /** The mod file in the folder that is meant. */
  installed: { path: string; sha256: string };
  target: Chosen;
  platform: NodeJS.Platform;
  processes: readonly GameProcess[];
}

const LOADED_ELSEWHERE: LoadedSdkStatus = {
  status: "wrong_installation",
  message: "The connected game loaded its SDK from a different installation.",
};

/** Whether the running game has loaded the mod that is installed. */
export async function loadedSdkState(question: LoadedSdkQuestion): Promise<LoadedSdkStatus> {
  const { isRunning, target, installed, platform } = question;
  if (!isRunning) {
    return {
      status: "not_running",
      message: "Game is closed. Installed files will load on its next start.",
    };
  }
  if (target.runningMismatch) {
    return {
      status: "wrong_installation",
      message: "The running game is a different installation from the selected folder.",
    };
  }
  const { sha256, sdkmod_path, version } = recordOf(question.runtime);
  const loaded = typeof sdkmod_path === "string" ? sdkmod_path.replaceAll("\\", "/") : "";
  if (!sha256 || !loaded) {
    return {
      status: "unverified",
      message:
        "Running SDK version cannot be verified. Older SDKs do not report loaded build identity; restart after installing the bundled game files.",
    };
  }
  if (platform === "linux") {
    const here = await linuxRuntimePath(loaded, question).catch(() => "");
    const there = await realpath(installed.path).catch(() => "");
    if (!here || !there) {
      return {
        status: "unverified",
        message: "Running SDK location could not be verified from the active game installation.",
      };
    }
    if (here !== there) return LOADED_ELSEWHERE;
  } else if (loaded.toLowerCase() !== installed.path.replaceAll("\\", "/").toLowerCase()) {
    return LOADED_ELSEWHERE;
  }
  return sha256 === installed.sha256
    ? { status: "current", message: `Running SDK ${textOf(version)} matches the installed files.` }
    : {
        status: "restart_required",
        message: "Installed files changed after the SDK loaded. Restart Borderlands 4 to load the update.",
      };
}

/**
 * Where a path of the running game leads on this computer. Drives mean something else in each prefix, so only that of
 * the running game itself tells; fails, or is empty, when there is any doubt.
 */
async function linuxRuntimePath(path: string, { target, processes }: LoadedSdkQuestion): Promise<string> {
  if (!/^[a-z]:\//i.test(path)) return path.startsWith("/") ? realpath(path) : "";
  const games = processes.filter(({ protonPrefix }) => protonPrefix !== undefined);
  const [prefix = "", ...others] = new Set(games.map(({ protonPrefix }) => protonPrefix));
  if (!target.gameRoot || !prefix || others.length) return "";
  const roots = [target.gameRoot, ...games.map(({ protonGameRoot }) => protonGameRoot ?? "")];
  const [, ...further] = new Set(await Promise.all(roots.map((root) => realpath(root))));
  return further.length ? "" : protonGuestPath(path, prefix);
}
