import { readFile, stat } from "node:fs/promises";
import { byAge, folderEntries, namesIn } from "../../../../host/files/entries.ts";
import { removeFile } from "../../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { log } from "../../../../host/log.ts";
import { messageOf } from "../../../../shared/errors.ts";

const MAX_BYTES = 16 * 1024 * 1024;

/** Nothing for a file that is missing, too large or can't be read: what is in a cache can be had again. */
export async function readCached(path: string, maxBytes = MAX_BYTES): Promise<unknown> {
  try {
    const { size } = await stat(path);
    return size > maxBytes ? undefined : JSON.parse(await readFile(path, "utf8"));
  } catch {
    return undefined;
  }
}

/** A full disk keeps no card from being shown. */
export async function writeCached(path: string, value: unknown, name: string): Promise<void> {
  const text = JSON.stringify(value);
  if (Buffer.byteLength(text) > MAX_BYTES) throw new Error(`${name} is too large`);
  await queueSettingsWrite(path, () => writeFileWhole(path, text)).catch((error) =>
    log(`${name} could not be kept: ${messageOf(error)}`),
  );
}

/** A card has some hundred kilobytes, and is drawn anew for each run of the game: the folder would fill the disk. */
const MOST_FILES = 2000;

export async function dropOldest(folder: string, most = MOST_FILES): Promise<void> {
  if ((await namesIn(folder)).length <= most) return;
  const files = (await folderEntries(folder)).filter(({ stats }) => stats.isFile()).sort(byAge);
  for (const { path } of files.slice(most)) await removeFile(path);
}
