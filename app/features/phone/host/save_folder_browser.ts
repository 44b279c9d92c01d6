/** Lets a phone look through the folders in which this computer has saves, and nowhere else. */

import { folderEntries } from "../../../host/files/entries.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { savesForPhone } from "../../tarv_editor/host/index.ts";

const MOST_ENTRIES = 2000;

const isSaveName = (name: string): boolean => /\.(sav|ya?ml|txt)$/i.test(name);

async function listFolder(path: string) {
  const entries = (await folderEntries(path))
    .map(({ name, path, stats }) => ({ name, path, directory: stats.isDirectory() }))
    .filter(({ name, directory }) => directory || isSaveName(name))
    .slice(0, MOST_ENTRIES)
    .sort(
      (one, other) =>
        Number(other.directory) - Number(one.directory) || one.name.localeCompare(other.name, "en"),
    );
  return { ok: true, path, entries };
}

export const createMobileDesktopFiles =
  ({ folders, checkedFile, readFile }: ReturnType<typeof savesForPhone>) =>
  async (request: unknown, phone: string) => {
    const { operation, path } = recordOf(request);
    const roots = await folders();
    if (operation === "roots") {
      // Most of them end alike.
      return { ok: true, roots: roots.map((path) => ({ name: path, path })) };
    }
    const checked = await checkedFile(String(path ?? ""), roots);
    if (operation === "read") return readFile(checked, phone);
    if (operation !== "list") throw new Error("Unknown file browser request");
    return listFolder(checked);
  };
