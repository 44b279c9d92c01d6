/** Where the game keeps its saves, and what their paths tell. */

import { access } from "node:fs/promises";
import { extname, join, resolve } from "node:path";
import { textOf } from "../../../shared/loose_values.ts";

const SAVE_EXTENSIONS: readonly string[] = [".sav", ".yaml", ".yml", ".txt"];

export const allowedSaveExtension = (path: string): boolean =>
  SAVE_EXTENSIONS.includes(extname(path).toLowerCase());

/** An absolute path; empty for what is none. */
export function normalizePathValue(value: unknown): string {
  const path = textOf(value);
  return path && resolve(path);
}

/** The id of a Steam or Epic account, without the blanks that a copied one may have; empty for anything else. */
export function accountIdOf(value: unknown): string {
  const id = textOf(value).replace(/\s/g, "");
  return /^(\d{17}|[\da-f]{32})$/i.test(id) ? id : "";
}

/** The game keeps the saves of each account in a folder that is named by its id. */
export function steamIdFromSavePath(path: string): string {
  const names = path.split(/[/\\]/).filter(Boolean);
  const saves = names.findIndex((name) => name.toLowerCase() === "savegames");
  const owner = saves < 0 ? "" : accountIdOf(names[saves + 1]);
  return owner || (names.find((name) => /^7656119\d{10}$/.test(name)) ?? "");
}

/** As the game names its folder, and as others have known it. */
const GAME_FOLDERS = ["Borderlands 4", "Bl4"];

/** The folders that may hold the game's saves, those of the account first. */
export const bl4ClientSaveFolderCandidates = (documents: string, accountId = ""): string[] =>
  GAME_FOLDERS.flatMap((game) =>
    ["My Games", "My games"].flatMap((games) => {
      const saves = join(documents, games, game, "Saved", "SaveGames");
      return accountId ? [join(saves, accountId, "Profiles", "client"), saves] : [saves];
    }),
  );

/** Empty when none is there. */
export async function firstExistingPath(candidates: readonly string[]): Promise<string> {
  for (const path of candidates.map(normalizePathValue).filter(Boolean)) {
    const isThere = await access(path).then(
      () => true,
      () => false,
    );
    if (isThere) return path;
  }
  return "";
}
