import { basename, dirname } from "node:path";
import { byAge, folderEntries } from "../../../host/files/entries.ts";
import type { Slots } from "../shared/game_commands.ts";
import { isCharacterSave, type SaveAccess } from "./save_access.ts";

const slotOf = (file: string): string => `C_${basename(file).replace(/\.sav$/i, "")}`;

/** The other saves beside one, the newest first. */
async function savesBeside(file: string): Promise<string[]> {
  const entries = await folderEntries(dirname(file));
  return entries
    .filter(({ name, stats }) => stats.isFile() && isCharacterSave(name) && name !== basename(file))
    .sort(byAge)
    .map(({ path }) => path);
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
