import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { noneIfMissing } from "../../../../shared/errors.ts";

const MOST_FOLDERS = 256;

/** The files in a folder and in those below it, without links; none when it is missing. Fails when there are too many folders. */
export async function filesBelow(folder: string, tooMany: string): Promise<string[]> {
  const files: string[] = [];
  const folders = [folder];
  for (let count = 1; folders.length; count++) {
    if (count > MOST_FOLDERS) throw new Error(tooMany);
    const next = folders.pop() as string;
    const entries = (await readdir(next, { withFileTypes: true }).catch(noneIfMissing)) ?? [];
    for (const entry of entries) {
      if (entry.isDirectory()) folders.push(join(next, entry.name));
      else if (entry.isFile()) files.push(join(next, entry.name));
    }
  }
  return files;
}
