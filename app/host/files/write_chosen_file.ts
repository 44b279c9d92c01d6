import { writeFile } from "node:fs/promises";
import { codeOf } from "../../shared/errors.ts";
import { onceFree } from "./held_files.ts";
import { queueSettingsWrite } from "./write_queue.ts";
import { writeFileWhole } from "./write_whole.ts";

/**
 * Writes a file that the user chose, and gives back what `make` has made for it. The quit waits for both: the user has
 * asked for this file.
 */
export const writeChosenFile = <Made extends { contents: string | Uint8Array }>(
  path: string,
  make: () => Made | Promise<Made>,
): Promise<Made> =>
  queueSettingsWrite(path, async () => {
    const made = await make();
    await writeContents(path, made.contents);
    return made;
  });

/** Whole wherever the folder allows: an older file may be all that they have. */
async function writeContents(path: string, contents: string | Uint8Array): Promise<void> {
  try {
    await writeFileWhole(path, contents);
  } catch (error) {
    // A folder may refuse new files and still hold one that can be written.
    if (!["EACCES", "EPERM"].includes(codeOf(error))) throw error;
    await onceFree(path, () => writeFile(path, contents, { flush: true })).catch(() => {
      throw error;
    });
  }
}
