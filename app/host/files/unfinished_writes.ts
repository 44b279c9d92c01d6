/**
 * What is being written stands in a temporary file beside its place, and stays there if this process is killed. So
 * each process notes in which folders it writes, and the next start removes what the dead ones have left there.
 */

import { appendFileSync, mkdirSync } from "node:fs";
import { readdir, readFile, rm } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";
import { codeOf } from "../../shared/errors.ts";

/** No other process ever has the same: the system uses its numbers again, but not in the same moment. */
const writer = `${process.pid}-${Date.now().toString(36)}`;

const endingOf = (writer: string): string => `.zorv-${writer}.tmp`;

/** Where this process keeps its notes, and the folders in them. */
let notes: string | undefined;
const noted = new Set<string>();

/** Where the new contents of a file may stand until they are whole. */
export function temporaryFor(path: string): string {
  noteFolder(dirname(resolve(path)));
  return path + endingOf(writer);
}

function noteFolder(folder: string): void {
  if (!notes || noted.has(folder)) return;
  noted.add(folder);
  try {
    mkdirSync(dirname(notes), { recursive: true });
    appendFileSync(notes, `${folder}\n`);
  } catch {
    // A file that may be left behind is no reason not to write.
  }
}

const notesIn = (profile: string): string => join(profile, "unfinished-writes");

/** From now on, this process keeps its notes in the profile. Before, it keeps none. */
export function noteWritesOf(profile: string): void {
  notes = join(notesIn(profile), writer);
}

/** Removes what dead processes have left, as their notes in the profile say. */
export async function clearUnfinishedWrites(profile: string): Promise<void> {
  const folder = notesIn(profile);
  for (const name of await readdir(folder).catch(() => [])) {
    if (name === writer || isRunning(name)) continue;
    // What can't be removed now is tried again at the next start.
    await clearAfter(name, join(folder, name)).catch(() => {});
  }
}

function isRunning(writer: string): boolean {
  const id = Number.parseInt(writer, 10);
  // An earlier process had our own number.
  if (id === process.pid) return false;
  try {
    return process.kill(id, 0);
  } catch (error) {
    return codeOf(error) === "EPERM";
  }
}

async function clearAfter(writer: string, notes: string): Promise<void> {
  for (const folder of (await readFile(notes, "utf8")).split("\n").filter(Boolean)) {
    const left = (await readdir(folder).catch(() => [])).filter((name) => name.endsWith(endingOf(writer)));
    for (const name of left) await rm(join(folder, name), { force: true });
  }
  await rm(notes, { force: true });
}
