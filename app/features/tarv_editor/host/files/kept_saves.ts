/**
 * Writes over the player's saves. What stood there is kept first, and nothing of that ever goes: a save is what he has
 * played for months, and he may miss something in it long after.
 */

import { readFile, realpath, stat, utimes } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import { namesIn } from "../../../../host/files/entries.ts";
import { readWhole } from "../../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import type { HostCallContext } from "../../../../host/operation_registry.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import type { EarlierSave } from "../../shared/editor_files.ts";
import { seenSave } from "./open_saves.ts";

const PERMISSIONS = 0o777;
const CHANGED_FOR_PHONE =
  "This save may have been changed meanwhile. Open it again, so that nothing of that is lost.";
/** The editor's page looks at the file again by itself before it writes. */
const CHANGED = "The game or a phone has just changed it. Try again: what you have changed is still here.";

/** What a link leads to: it stays one, and its file gets the save. */
export const itself = (path: string): Promise<string> => realpath(path).catch(() => path);

interface Write {
  by: HostCallContext;
  /** It takes the place of whatever is there. */
  isMeant?: boolean;
  /** For a file that is not there. */
  mode?: number;
}

export function createKeptSaves(profile: string) {
  /** One for each place, with a name that people recognise. */
  async function folderOf(chosen: string): Promise<string> {
    const path = await itself(chosen);
    const digest = (await sha256(path)).slice(0, 12);
    return join(profile, "editor-saves", `${basename(path, extname(path))}-${digest}`);
  }

  async function keep(path: string, bytes: Uint8Array): Promise<void> {
    const { atime, mtime, mode } = await stat(path);
    const folder = await folderOf(path);
    const digest = (await sha256(bytes)).slice(0, 12);
    // One that was put back is still there.
    if ((await copiesIn(folder)).some((name) => name.includes(digest))) return;
    const name = `${new Date().toISOString().replace(/[:.]/g, "-")}-${digest}${extname(path)}`;
    const copy = join(folder, name);
    // Whoever may not read the save may not read this one either.
    await writeFileWhole(copy, bytes, { mode: mode & PERMISSIONS, isBackup: true });
    // It tells the versions apart.
    await utimes(copy, atime, mtime);
  }

  const copiesIn = async (folder: string): Promise<string[]> =>
    (await namesIn(folder)).filter((name) => !name.endsWith(".tmp"));

  /** The old file or the new one is there whole, whatever happens meanwhile. */
  async function write(chosen: string, bytes: Uint8Array, { by, isMeant, mode }: Write): Promise<void> {
    // The page and the phone may have different paths to it.
    const path = await itself(chosen);
    return queueSettingsWrite(path, async () => {
      const seen = seenSave(profile, path, by.sender.id);
      const changed = () => new Error(by.mobile ? CHANGED_FOR_PHONE : CHANGED);
      const before = await readWhole(path).catch(noneIfMissing);
      if (before?.equals(bytes)) return seen.note(bytes);
      if (before && !isMeant && !(await seen.is(before))) {
        // The publisher's editor does not look at it again: whoever tries once more has been told.
        if (!by.mobile) await seen.note(before);
        throw changed();
      }
      // What is write-protected has been refused by now.
      const lastLook = async () => {
        if (before) await keep(path, before);
        const now = await readFile(path).catch(noneIfMissing);
        if (now && !before?.equals(now)) throw changed();
      };
      await writeFileWhole(path, bytes, { lastLook, ...(!before && mode && { mode }) });
      await seen.note(bytes);
    });
  }

  /** The newest first. */
  async function earlier(chosen: string): Promise<EarlierSave[]> {
    const folder = await folderOf(chosen);
    return Promise.all(
      (await copiesIn(folder))
        .sort()
        .reverse()
        .map(async (id) => ({ id, savedAt: (await stat(join(folder, id))).mtime.toISOString() })),
    );
  }

  return {
    write,
    earlier,
    /** The save that it replaces is kept as well. */
    async putBack(chosen: string, id: string, by: HostCallContext): Promise<void> {
      const isKept = (await earlier(chosen)).some((save) => save.id === id);
      if (!isKept) throw new Error("This save is not there any more.");
      const copy = join(await folderOf(chosen), id);
      const bytes = await readWhole(copy);
      const mode = (await stat(copy)).mode & PERMISSIONS;
      await write(chosen, bytes, { by, mode, isMeant: true });
    },
  };
}
