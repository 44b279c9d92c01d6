import type { Stats } from "node:fs";
import { lstat, readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import { noneIfMissing } from "../../shared/errors.ts";
import { isHeld } from "./held_files.ts";

/** What is there under this name itself; undefined for nothing. */
export const entryAt = (path: string): Promise<Stats | undefined> => lstat(path).catch(noneIfMissing);

export const isLink = async (path: string): Promise<boolean> =>
  (await entryAt(path))?.isSymbolicLink() === true;

/** Whether there is something in a file: a virus scanner may leave its name, and take the rest. */
export const hasContents = (path: string): Promise<boolean> =>
  stat(path).then(({ size }) => size > 0, isHeld);

/** None for a missing folder. */
export const namesIn = async (folder: string): Promise<string[]> =>
  (await readdir(folder).catch(noneIfMissing)) ?? [];

export interface FolderEntry {
  name: string;
  path: string;
  /** Of a link: its own, not those of what it leads to. */
  stats: Stats;
}

/**
 * What lies in a folder, without what goes meanwhile. Each entry is asked by itself, since on Windows the folder's own
 * list gives out files and folders of OneDrive as links.
 */
export async function folderEntries(folder: string): Promise<FolderEntry[]> {
  const entries = await Promise.all(
    (await readdir(folder)).map(async (name): Promise<FolderEntry[]> => {
      const path = join(folder, name);
      const stats = await entryAt(path);
      return stats ? [{ name, path, stats }] : [];
    }),
  );
  return entries.flat();
}

/** The latest first. */
export const byAge = (one: FolderEntry, other: FolderEntry): number =>
  other.stats.mtimeMs - one.stats.mtimeMs;
