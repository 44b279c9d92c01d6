/** Players unpack a package wherever they like, also among files of their own: it knows all that it has brought. */

import { createHash } from "node:crypto";
import { cp, mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { entryAt, isLink } from "../../../../host/files/entries.ts";
import { sha256File } from "../../../../host/files/sha256_file.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";

/**
 * Begins the name of a list that has a line for each file and folder. Every package's own ends in another way: where a
 * newer one was unpacked over an older one, both are there, and what is left of the older one is still known.
 */
export const LIST = "resources/package_files";

const DATA = "resources/app/resources";

/** What the player may put the game's own data into. The rest of the data belongs to the version that brings it. */
const GAME_DATA = [
  "dev_spawner_catalog.json",
  "docs",
  "external_app",
  "mod_extracted",
  "native_card_ui",
  "sdkmod_data",
];

const isGameData = (file: string): boolean =>
  GAME_DATA.some((place) => `${file}/`.startsWith(`${DATA}/${place}/`));

/** Says of all data how the package has brought it. Windows' installer reads it, too. */
const DIGESTS = "resources/game_data.ini";
/** In place of a digest: no file of this name is the player's. */
const NEVER_HIS = "ours";

const digestLine = (file: string, digest: unknown): string =>
  `${file.slice(DATA.length + 1).replaceAll("/", "\\")}=${digest}`;

/** As much of it as the installer can compare as one number. */
const digestOf = async (path: string): Promise<bigint> =>
  Buffer.from(await sha256File(path), "hex").readBigInt64LE();

/** These parts of a folder that are there, with all that is in them. What links lead to is not. */
async function filesIn(folder: string, parts: readonly string[]): Promise<string[]> {
  const files = parts.map(async (part) => {
    const path = join(folder, part);
    const entry = await entryAt(path);
    const within = entry?.isDirectory() ? await readdir(path) : [];
    const names = within.map((name) => `${part}/${name}`);
    return entry ? [part, ...(await filesIn(folder, names))] : [];
  });
  return (await Promise.all(files)).flat();
}

/** The data without its folders. */
async function dataIn(folder: string): Promise<string[]> {
  const files = (await filesIn(folder, [DATA])).map(async (file) =>
    (await entryAt(join(folder, file)))?.isDirectory() ? [] : [file],
  );
  return (await Promise.all(files)).flat();
}

/** For a package that is finished. */
export async function listPackageFiles(folder: string): Promise<void> {
  const digests = ["[files]"];
  for (const file of await dataIn(folder)) {
    digests.push(digestLine(file, isGameData(file) ? await digestOf(join(folder, file)) : NEVER_HIS));
  }
  const text = digests.join("\n");
  // The installer reads other letters than those of English in this form alone.
  const isPlain = Buffer.byteLength(text) === text.length;
  await writeFile(join(folder, DIGESTS), isPlain ? text : Buffer.from(`\uFEFF${text}`, "utf16le"));

  const files = (await filesIn(folder, await readdir(folder))).join("\n");
  const list = `${LIST}-${createHash("sha256").update(files).digest("hex").slice(0, 8)}.txt`;
  await writeFile(join(folder, list), `${files}\n${list}`);
}

/** An update takes these parts of the folder away. Throws where something of the player's would go with them. */
export async function expectOwnFiles(folder: string, parts: readonly string[]): Promise<void> {
  const resources = dirname(join(folder, LIST));
  const lists = (await readdir(resources)).map((name) => join(resources, name));
  const texts = lists
    .filter((path) => path.startsWith(join(folder, LIST)))
    .map((path) => readFile(path, "utf8"));
  const own = new Set((await Promise.all(texts)).flatMap((text) => text.split("\n")));
  // The game's data goes along.
  const foreign = (await filesIn(folder, parts)).find((file) => !own.has(file) && !isGameData(file));
  if (foreign === undefined) return;
  throw new Error(
    `${join(folder, foreign)} is not part of Brassfern, but lies where the update goes. Move it elsewhere, then download the update again.`,
  );
}

/** Puts what the player has replaced of one version's data, or added to it, into the next one. */
export async function keepGameData(from: string, to: string): Promise<void> {
  const digests = await readFile(join(from, DIGESTS)).catch(noneIfMissing);
  // Earlier versions can't tell, nor can one whose files a power cut has emptied.
  if (!digests?.length) return;
  const isPlain = digests[0] !== 0xff;
  const brought = new Set(new TextDecoder(isPlain ? "utf-8" : "utf-16le").decode(digests).split("\n"));
  for (const file of await dataIn(from)) {
    const path = join(from, file);
    if (brought.has(digestLine(file, NEVER_HIS)) || (await entryAt(path))?.size === 0) continue;
    // No package brings a link, which may lead to a folder.
    if (!(await isLink(path)) && brought.has(digestLine(file, await digestOf(path)))) continue;
    await copyWhole(path, join(to, file), join(to, "resources/game_data.part"));
  }
}

/** A part of a file would pass for the player's own the next time. */
async function copyWhole(from: string, to: string, unfinished: string): Promise<void> {
  try {
    await cp(from, unfinished, { verbatimSymlinks: true });
    await rm(to, { recursive: true, force: true });
    await mkdir(dirname(to), { recursive: true });
    await rename(unfinished, to);
  } finally {
    await rm(unfinished, { force: true });
  }
}
