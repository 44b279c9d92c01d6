/** Players unpack a package wherever they like, also among files of their own: it knows all that it has brought. */

import { readdir, readFile, writeFile } from "node:fs/promises";
import { join, sep } from "node:path";
import { entryAt } from "../../../../host/files/entries.ts";

/** Has a line for each file and folder. */
export const LIST = "resources/package_files.txt";

/** These parts of a folder that are there, with all that is in them. */
async function filesIn(folder: string, parts: readonly string[]): Promise<string[]> {
  const files = parts.map(async (part) => {
    const path = join(folder, part);
    const entry = await entryAt(path);
    const within = entry?.isDirectory() ? await readdir(path, { recursive: true }) : [];
    return entry ? [part, ...within.map((name) => `${part}/${name.replaceAll(sep, "/")}`)] : [];
  });
  return (await Promise.all(files)).flat();
}

/** For a package that is finished. */
export async function listPackageFiles(folder: string): Promise<void> {
  const files = await filesIn(folder, await readdir(folder));
  await writeFile(join(folder, LIST), [...new Set([...files, LIST])].join("\n"));
}

/** An update takes these parts of the folder away. Throws where something of the player's would go with them. */
export async function expectOwnFiles(folder: string, parts: readonly string[]): Promise<void> {
  const own = new Set((await readFile(join(folder, LIST), "utf8")).split("\n"));
  const foreign = (await filesIn(folder, parts)).find((file) => !own.has(file));
  if (foreign === undefined) return;
  throw new Error(
    `${join(folder, foreign)} is not part of Brassfern, but lies where the update goes. Move it elsewhere, then download the update again.`,
  );
}
