import { constants } from "node:fs";
import { copyFile, readFile } from "node:fs/promises";
import { basename } from "node:path";
import { codeOf, messageOf } from "../../shared/errors.ts";
import type { StoreReadResult, StoreWriteReply } from "../../shared/profile_stores.ts";
import { writeFileWhole } from "../write_whole.ts";

/** One of the user's files: a record that may have been written by an older version, or by hand. */
export interface StoreFormat<Data> {
  empty(): Data;
  /**
   * Brings any value into the form of the file. Every read and every write goes through it, so that a read returns
   * just what a write of the same record would store.
   */
  normalize(payload: unknown, now: Date): { data: Data; warnings: string[] };
  emptyWarning: string;
  /** The parser's message follows it. */
  malformedWarning: string;
}

export type StoreWritten<Data> = Extract<StoreWriteReply<Data>, { ok: true }>;

/** Never fails: what can't be read says so in the reply. */
export async function readStore<Data>(
  path: string,
  format: StoreFormat<Data>,
): Promise<StoreReadResult<Data>> {
  const unread = (warning: string) => ({ ok: true, data: format.empty(), warnings: [warning] });
  try {
    const text = await readFile(path, "utf8");
    if (!text.trim()) return unread(format.emptyWarning);
    const parsed = parse(text);
    if ("problem" in parsed) return unread(format.malformedWarning + parsed.problem);
    return { ok: true, ...format.normalize(parsed.value, new Date()) };
  } catch (error) {
    if (codeOf(error) === "ENOENT") return { ok: true, data: format.empty(), warnings: [] };
    return { ok: false, data: format.empty(), warnings: [], message: messageOf(error) };
  }
}

/** Fails when the file can't be written, and leaves it as it was. Runs within `queueSettingsWrite`. */
export async function writeStore<Data>(
  path: string,
  format: StoreFormat<Data>,
  payload: unknown,
  now = new Date(),
): Promise<StoreWritten<Data>> {
  const { data, warnings } = format.normalize(payload, now);
  const aside = await setMalformedAside(path, now);
  await writeFileWhole(path, `${JSON.stringify(data, null, 2)}\n`);
  return { ok: true, data, warnings: [...aside, ...warnings] };
}

/** As the page and the phone hear of a write: it may fail, but its reply always comes. */
export async function writeReply<Data>(
  write: () => Promise<StoreWritten<Data>>,
): Promise<StoreWriteReply<Data>> {
  try {
    return await write();
  } catch (error) {
    const advice = "Make sure that the disk is neither full nor read-only, then save again.";
    return { ok: false, message: `Nothing was saved. ${advice} (${messageOf(error)})` };
  }
}

/** A file that we can't read may still be mended by hand: it is kept before anything is written over it. */
export async function setMalformedAside(path: string, now: Date): Promise<string[]> {
  const text = await readFile(path, "utf8").catch((error) => {
    if (codeOf(error) === "ENOENT") return "";
    throw error;
  });
  if (!text.trim() || !("problem" in parse(text))) return [];
  const date = now.toISOString().replace(/[:.]/g, "-");
  const aside = `${path.replace(/\.json$/, "")}.malformed-${date}.json`;
  await copyFile(path, aside, constants.COPYFILE_EXCL);
  return [`The old file could not be read. It was kept as ${basename(aside)}.`];
}

function parse(text: string): { value: unknown } | { problem: string } {
  try {
    // Some editors begin a file with a mark that is white space to us, and an error to the parser.
    return { value: JSON.parse(text.trim()) };
  } catch (error) {
    return { problem: messageOf(error) };
  }
}
