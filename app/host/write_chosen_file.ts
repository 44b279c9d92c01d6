import { realpath, writeFile } from "node:fs/promises";
import { codeOf } from "../shared/errors.ts";
import { writeFileWhole } from "./write_whole.ts";

/** Writes a file that the user chose, whole wherever its folder allows: an older one may be all that they have. */
export async function writeChosenFile(path: string, text: string): Promise<void> {
  // A link stays one, and its file gets the text.
  const target = await realpath(path).catch(() => path);
  try {
    await writeFileWhole(target, text);
  } catch (error) {
    // A folder may refuse new files and still hold one that can be written.
    if (!["EACCES", "EPERM"].includes(codeOf(error))) throw error;
    await writeFile(target, text, { flush: true });
  }
}
