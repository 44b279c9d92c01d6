/**
 * Where the game may be installed, as the launchers tell it. Their records are read anew each time, and what can't be
 * read says nothing: a player has some of these launchers, never all.
 */

import { readdirSync, readFileSync } from "node:fs";
import { posix, win32 } from "node:path";
import { type Machine, thisMachine } from "../../../desktop/system/machine.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { steamRoots } from "./steam_roots.ts";

interface Discovery extends Omit<Machine, "isProgram"> {
  /** Game folders that are known from elsewhere. */
  extraRoots?: readonly string[];
}

const FOLDER_NAMES = ["Borderlands 4", "Borderlands4"];

const pathsOf = (platform: NodeJS.Platform) => (platform === "win32" ? win32 : posix);

/** Whoever needs one folder takes the first that fits. None of them need exist. */
export function bl4GameRootCandidates(discovery: Discovery = thisMachine()): string[] {
  const { join } = pathsOf(discovery.platform);
  const inSteam = steamLibraryRoots(discovery).flatMap((library) =>
    FOLDER_NAMES.flatMap((name) => [
      join(library, "steamapps/common", name),
      // A library may be named by its "steamapps" folder.
      join(library, "common", name),
    ]),
  );
  return uniquePaths([...epicGameRootCandidates(discovery), ...inSteam], discovery.platform);
}

/** All that does not come from Steam. */
function epicGameRootCandidates(discovery: Discovery = thisMachine()): string[] {
  const { platform, extraRoots = [] } = discovery;
  const usual = [...programFiles(discovery), ...programFilesX86(discovery)].flatMap((folder) =>
    FOLDER_NAMES.map((name) => pathsOf(platform).join(folder, "Epic Games", name)),
  );
  return uniquePaths(
    [
      ...usual,
      ...collectEpicManifestRoots(discovery),
      ...collectLegendaryInstallRoots(discovery),
      ...extraRoots,
    ],
    platform,
  );
}

function collectEpicManifestRoots(discovery: Discovery = thisMachine()): string[] {
  const { platform, env } = discovery;
  const { join } = pathsOf(platform);
  const folders = windowsFolder(discovery, "ProgramData", "C:\\ProgramData").map((data) =>
    join(data, "Epic/EpicGamesLauncher/Data/Manifests"),
  );
  if (env.LOCALAPPDATA) folders.push(join(env.LOCALAPPDATA, "EpicGamesLauncher/Saved/Manifests"));
  const manifests = folders.flatMap((folder) =>
    fileNames(folder)
      .filter((name) => name.toLowerCase().endsWith(".item"))
      .map((name) => join(folder, name)),
  );
  return uniquePaths(
    manifests.map((path) => parseEpicManifestItem(readText(path), platform)),
    platform,
  );
}

/** Heroic keeps its Epic games in Legendary's files, in a folder of its own. */
export function collectLegendaryInstallRoots(discovery: Discovery = thisMachine()): string[] {
  const { platform, env } = discovery;
  const { join } = pathsOf(platform);
  const home = env.USERPROFILE || env.HOME || discovery.home;
  const roaming = env.APPDATA || (platform === "win32" ? join(home, "AppData/Roaming") : "");
  const places: [base: string, folder: string][] = [
    [home, ".config/legendary"],
    [roaming, "legendary"],
    [roaming, "heroic/legendaryConfig/legendary"],
    [roaming, "heroic/legendary"],
    [home, ".config/heroic/legendaryConfig/legendary"],
  ];
  const texts = places
    .filter(([base]) => base)
    .map(([base, folder]) => readText(join(base, folder, "installed.json")));
  return uniquePaths(
    texts.flatMap((text) => parseLegendaryInstalledJson(text, platform)),
    platform,
  );
}

export function steamLibraryRoots(discovery: Discovery = thisMachine()): string[] {
  const { platform, env } = discovery;
  const { join } = pathsOf(platform);
  const roots = [
    ...(platform === "linux" ? steamRoots(env) : []),
    ...[...programFilesX86(discovery), ...programFiles(discovery)].map((folder) => join(folder, "Steam")),
  ];
  return uniquePaths(
    roots.flatMap((root) => [
      root,
      ...parseSteamLibraryFoldersVdf(readText(join(root, "steamapps/libraryfolders.vdf"))),
    ]),
    platform,
  );
}

/** Empty when it is the record of another game. */
export function parseEpicManifestItem(text: string, platform = process.platform): string {
  const item = recordOf(parseJson(text));
  const folder = textOf(item.InstallLocation, item.installLocation);
  const names = [item.DisplayName, item.AppName, item.LaunchExecutable, item.MainWindowProcessName];
  return isOurGame(folder, names) ? pathsOf(platform).resolve(folder) : "";
}

export function parseLegendaryInstalledJson(text: string, platform = process.platform): string[] {
  // A list, or a record with the games' ids as its keys.
  const games = recordsOf(Object.values(parseJson(text) ?? {}));
  const folders = games.map((game) => {
    const folder = textOf(game.install_path, game.installPath, game.dir);
    return isOurGame(folder, [game.title, game.app_name, game.appName, game.app_title]) ? folder : "";
  });
  return uniquePaths(folders, platform);
}

export const parseSteamLibraryFoldersVdf = (text: string): string[] =>
  [...text.matchAll(/"path"\s+"([^"]*)"/g)].map(([, path = ""]) => path.replaceAll("\\\\", "\\"));

/** Absolute paths, each once, as it was first written. */
export function uniquePaths(paths: readonly string[], platform = process.platform): string[] {
  const unique = new Map<string, string>();
  for (const written of paths) {
    if (!written.trim()) continue;
    const path = pathsOf(platform).resolve(written.trim());
    const key = platform === "win32" ? path.toLowerCase() : path;
    if (!unique.has(key)) unique.set(key, path);
  }
  return [...unique.values()];
}

// Each text by itself: the ids are random, and one that begins with a 4 may follow the name of an older game.
const isOurGame = (folder: string, names: unknown[]): boolean =>
  folder !== "" && [folder, ...names].some((name) => looksLikeBorderlands4Text(textOf(name)));

const looksLikeBorderlands4Text = (text: string): boolean => /borderlands\s*4/i.test(text);

const programFiles = (discovery: Discovery) => windowsFolder(discovery, "ProgramFiles", "C:\\Program Files");
const programFilesX86 = (discovery: Discovery) =>
  windowsFolder(discovery, "ProgramFiles(x86)", "C:\\Program Files (x86)");

/** One folder, or none where the system has no such thing. */
function windowsFolder({ platform, env }: Discovery, variable: string, usual: string): string[] {
  const folder = env[variable] || (platform === "win32" && usual);
  return folder ? [folder] : [];
}

function fileNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

function readText(path: string): string {
  try {
    return readFileSync(path, "utf8");
  } catch {
    return "";
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
