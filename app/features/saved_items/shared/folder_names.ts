/** A folder of saved items is a path of names with slashes between them; "All" is the view of every item. */

import { oneLine } from "../../../shared/one_line.ts";

export const ALL_ITEMS = "All";
export const DEFAULT_FOLDER = "Default";
export const LONGEST_FOLDER = 180;

const namesIn = (path: string): string[] => path.split("/").map((name) => name.trim());

/** As the application writes a path that somebody has typed: "Weapons / Long Guns". */
export const folderPath = (typed: string): string => typed.split("/").map(oneLine).join(" / ");

/** Subfolders are inside as well, however the blanks beside the slashes are written. */
export function bookmarkInFolder(group: string, folder: string): boolean {
  const own = namesIn(group || DEFAULT_FOLDER);
  return namesIn(folder || DEFAULT_FOLDER).every((name, at) => own[at] === name);
}

/** Why nobody can have a folder of this name; empty when he can. */
export function folderProblem(path: string): string {
  const isUsable = namesIn(path).every(Boolean) && path !== ALL_ITEMS && path.length <= LONGEST_FOLDER;
  return isUsable
    ? ""
    : "Enter a folder name or path, such as Weapons / Shotguns. All is reserved for browsing.";
}

/** Where a path leads from a folder that it lies in: nowhere further for the folder itself. */
export function pathWithin(group: string, folder: string): string | undefined {
  const depth = namesIn(folder).length;
  const names = namesIn(group || DEFAULT_FOLDER);
  return bookmarkInFolder(group, folder) ? names.slice(depth).join(" / ") : undefined;
}

/** The name that was asked for, or the same with a number: none of these paths begins with it. */
export function freeFolderName(wanted: string, paths: Iterable<string>): string {
  // Blanks are merged before a path is stored, so two names that differ by them alone are the same folder.
  const taken = new Set([ALL_ITEMS, ...Array.from(paths, (path) => namesIn(folderPath(path))[0])]);
  const name = oneLine(wanted);
  let free = name;
  for (let number = 2; taken.has(free); number++) free = `${name} (${number})`;
  return free;
}
