/** The folder of an installation, and what lies where in it. */

import { createHash } from "node:crypto";
import { access, stat } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";
import { codeOf } from "../../../shared/errors.ts";
import type { StoreKind } from "../shared/index.ts";

export const PROGRAMS = "OakGame/Binaries/Win64";
/** From here the game loads its content. */
export const PAKS = "OakGame/Content/Paks";
export const SDK_MODS = "sdk_mods";
/** What we have replaced or set aside is kept here. */
export const BACKUPS = "ZORV-backups";

const isNamed = (path: string, name: string): boolean => basename(path).toLowerCase() === name.toLowerCase();

export const isSdkModsFolder = (path: string): boolean => isNamed(path, SDK_MODS);

export const isThere = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** Names what we note of this game in the profile. */
export const noteNameOf = (gameRoot: string): string =>
  createHash("sha256").update(gameRoot).digest("hex").slice(0, 16);

/** Players choose what they know: from the inside out, with the folder that each of these has to lie in. */
const INSIDE: readonly [name: string, parent?: string][] = [
  [SDK_MODS],
  ["Plugins"],
  ["Win64", "Binaries"],
  ["Binaries", "OakGame"],
  ["OakGame"],
];

/** The game's folder, for a path that may lead into it. Empty for an empty one. */
export function normalizeToGameRoot(path: string): string {
  if (!path.trim()) return "";
  return INSIDE.reduce((folder, [name, parent]) => {
    const isInside = isNamed(folder, name) && (!parent || isNamed(dirname(folder), parent));
    return isInside ? dirname(folder) : folder;
  }, resolve(path.trim()));
}

/** Where Steam has moved a game away, our own files stay behind, also in the folder of its programs. */
export async function looksLikeBl4GameRoot(folder: string): Promise<boolean> {
  const has = (path: string) => isThere(join(folder, path));
  if (await has("Borderlands4.exe")) return true;
  if (!(await has(PROGRAMS))) return has("OakGame");
  const programs = ["Borderlands4.exe", "Borderlands4-Win64-Shipping.exe"];
  return (await Promise.all(programs.map((name) => has(`${PROGRAMS}/${name}`)))).includes(true);
}

/** Whether the game itself is there, and not only a folder that looks like its own. */
export const isBl4Root = (folder: string): Promise<boolean> =>
  stat(join(folder, PROGRAMS, "Borderlands4.exe")).then(
    (found) => found.isFile(),
    (error) => {
      if (["ENOENT", "ENOTDIR"].includes(codeOf(error))) return false;
      throw error;
    },
  );

/** The first that fits. */
const STORES: readonly [StoreKind, RegExp][] = [
  ["steam", /\\steamapps\\|(^|\\)steam(\\|$)/],
  ["epic", /\\epic ?games\\/],
  ["heroic", /heroic/],
  ["legendary", /legendary/],
];

export function detectStoreKind(gameRoot: string): StoreKind {
  const path = gameRoot.toLowerCase().replaceAll("/", "\\");
  return STORES.find(([, signs]) => signs.test(path))?.[0] ?? "unknown";
}
