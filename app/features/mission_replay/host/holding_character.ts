import { readdir, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import type { Slots } from "../shared/game_commands.ts";
import { isCharacterSave, type SaveAccess } from "./save_access.ts";

const slotOf = (file: string): string => `C_${basename(file).replace(/\.sav$/i, "")}`;

/** The other saves beside one, the newest first. */
async function savesBeside(file: string): Promise<string[]> {
  const folder = dirname(file);
  const entries = await readdir(folder, { withFileTypes: true });
  const others = entries.filter(
    (entry) => entry.isFile() && isCharacterSave(entry.name) && entry.name !== basename(file),
  );
  const found = await Promise.all(
    others.map(async ({ name }) => {
      const path = join(folder, name);
      // It may have gone meanwhile.
      const { mtimeMs } = await stat(path).catch(() => ({ mtimeMs: 0 }));
      return { path, mtimeMs };
    }),
  );
  return found.sort((one, other) => other.mtimeMs - one.mtimeMs).map(({ path }) => path);
}

/** Finds the character to load while the save of the original one is edited. */
export async function findHoldingCharacter(
  saves: SaveAccess,
  guid: string,
): Promise<{ slots: Slots; holdingGuid: string }> {
  const { file } = await saves.locate(guid);
  for (const other of await savesBeside(file)) {
    const holdingGuid = await saves
      .decode(other)
      .then(({ yaml }) => saves.python("identity", yaml))
      .then(
        (identity) => identity.guid,
        () => guid,
      );
    if (holdingGuid !== guid) return { slots: { original: slotOf(file), other: slotOf(other) }, holdingGuid };
  }
  throw new Error(
    "Automatic reload needs a second existing, loadable character in the same save profile. No save was edited.",
  );
}
