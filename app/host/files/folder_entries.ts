import type { Stats } from "node:fs";
import { lstat, readdir } from "node:fs/promises";
import { join } from "node:path";
import { codeOf } from "../../shared/errors.ts";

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
      try {
        return [{ name, path, stats: await lstat(path) }];
      } catch (error) {
        if (codeOf(error) === "ENOENT") return [];
        throw error;
      }
    }),
  );
  return entries.flat();
}

/** The latest first. */
export const byAge = (one: FolderEntry, other: FolderEntry): number =>
  other.stats.mtimeMs - one.stats.mtimeMs;
