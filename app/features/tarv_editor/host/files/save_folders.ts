/** Where saves are looked for, and which of them a phone may reach. */

import { realpath } from "node:fs/promises";
import { isAbsolute, relative } from "node:path";
import { bl4ClientSaveFolderCandidates } from "../../../save_files/host/index.ts";
import type { TarvEditorPrefs } from "../../shared/editor_files.ts";
import { folderFromFile } from "./tarv_editor_prefs_store.ts";

/** The folders of the game, and those where the user himself has opened a save; links are followed. */
export async function allowedSaveFolders(documents: string, prefs: TarvEditorPrefs): Promise<string[]> {
  const folders = [
    ...bl4ClientSaveFolderCandidates(documents),
    prefs.lastSaveFolder,
    prefs.lastProfileFolder,
    ...[prefs.lastSaveFile, prefs.lastProfileFile].map(folderFromFile),
  ];
  const real = await Promise.all(folders.filter(Boolean).map((folder) => realpath(folder).catch(() => "")));
  return [...new Set(real.filter(Boolean))];
}

/** The real path of a file that a phone names; fails for one that lies elsewhere. */
export async function checkedFile(file: string, allowed: readonly string[]): Promise<string> {
  const real = await realpath(file);
  const isInside = allowed.some((folder) => {
    const way = relative(folder, real);
    return !isAbsolute(way) && !/^\.\.([/\\]|$)/.test(way);
  });
  if (!isInside) throw new Error("Choose a file inside a listed PC save folder");
  return real;
}
