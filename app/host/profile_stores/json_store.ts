import { isUtf8 } from "node:buffer";
import { constants } from "node:fs";
import { copyFile } from "node:fs/promises";
import { basename } from "node:path";
import { messageOf, noneIfMissing } from "../../shared/errors.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";
import type { StoreReadResult, StoreWriteReply } from "../../shared/profile_stores.ts";
import { FileOutOfReach, onceFree, readWhole } from "../files/held_files.ts";
import { writeFileWhole } from "../files/write_whole.ts";

/** One of the user's files: a record that may have been written by an older version, or by hand. */
export interface StoreFormat<Data> {
  empty(): Data;
  /** Whether a value that was read can be one of these files: `normalize` finds nothing in any other. */
  recognizes(value: unknown): boolean;
  /**
   * Brings any value into the form of the file. Every read and every write goes through it, so that a read returns
   * just what a write of the same record would store.
   */
  normalize(payload: unknown, now: Date): { data: Data; warnings: string[] };
  emptyWarning: string;
  /** The reason follows it. */
  malformedWarning: string;
}

type StoreWritten<Data> = Extract<StoreWriteReply<Data>, { ok: true }>;

/** Never fails: what can't be read says so in the reply. */
export async function readStore<Data>(
  path: string,
  format: StoreFormat<Data>,
): Promise<StoreReadResult<Data>> {
  try {
    const { data, warnings } = await examine(path, format);
    return { ok: true, data, warnings };
  } catch (error) {
    return { ok: false, data: format.empty(), warnings: [], message: messageOf(error) };
  }
}

/** Thrown by who makes a change that does not fit what is stored: nothing is written, and the caller is told just this. */
export class ChangeRefused extends Error {}

/**
 * Makes the new record of the stored one, and of the warnings with which that was read. `isThere` is false where there
 * is no file yet.
 */
export type MakeChange<Data, Made> = (stored: Data, warnings: readonly string[], isThere: boolean) => Made;

/**
 * Makes several changes, each of the record as the one before has left it, and writes their outcome in one go. Gives for
 * each how it went: one that is refused keeps no other. Fails when the file can't be read or written, and leaves it as it
 * was. One call for a file at a time.
 */
export async function changeStore<Data>(
  path: string,
  format: StoreFormat<Data>,
  changes: readonly MakeChange<Data, unknown>[],
  now = new Date(),
): Promise<PromiseSettledResult<StoreWritten<Data>>[]> {
  const found = await examine(path, format);
  let stored = found;
  /** Of those that were made. */
  const replies: StoreWritten<Data>[] = [];
  const outcomes = changes.map((make): PromiseSettledResult<StoreWritten<Data>> => {
    try {
      const made = make(stored.data, stored.warnings, stored.isThere);
      // Stores that don't keep the time of the write drop it.
      const stamped = isRecord(made) ? { ...made, updated_at: now.toISOString() } : made;
      const { data, warnings } = format.normalize(stamped, now);
      const value: StoreWritten<Data> = { ok: true, data, warnings };
      stored = { data, warnings: [], isWhole: true, isThere: true };
      replies.push(value);
      return { status: "fulfilled", value };
    } catch (reason) {
      return { status: "rejected", reason };
    }
  });
  const [first] = replies;
  if (!first) return outcomes;
  if (!found.isWhole) first.warnings = [await setAside(path, now), ...first.warnings];
  await writeFileWhole(path, `${JSON.stringify(stored.data, null, 2)}\n`);
  return outcomes;
}

/** As the page and the phone hear of a write: it may fail, but its reply always comes. */
export async function writeReply<Data>(
  write: () => Promise<StoreWritten<Data>>,
): Promise<StoreWriteReply<Data>> {
  try {
    return await write();
  } catch (error) {
    if (error instanceof ChangeRefused) return { ok: false, message: error.message };
    if (error instanceof FileOutOfReach) return { ok: false, message: `Nothing was saved. ${error.message}` };
    const advice = "Make sure that the disk is neither full nor read-only, then save again.";
    return { ok: false, message: `Nothing was saved. ${advice} (${messageOf(error)})` };
  }
}

/** For a file that holds more than we understand: it may still be mended by hand, so it is kept before it is replaced. */
export async function setAside(path: string, now: Date): Promise<string> {
  const date = now.toISOString().replace(/[:.]/g, "-");
  const aside = `${path.replace(/\.json$/, "")}.malformed-${date}.json`;
  await onceFree(path, () => copyFile(path, aside, constants.COPYFILE_EXCL));
  return `The old file could not be read in full. It was kept as ${basename(aside)}.`;
}

const NOT_UTF8 = "It is not saved as UTF-8. A text editor can change that.";

/** What stands in the file, and whether that is all there is in it. */
async function examine<Data>(path: string, format: StoreFormat<Data>) {
  const found = (data: Data, warnings: string[], isWhole: boolean, isThere = true) => ({
    data,
    warnings,
    isWhole,
    isThere,
  });
  const bytes = await readWhole(path).catch(noneIfMissing);
  if (!bytes) return found(format.empty(), [], true, false);
  let value: unknown;
  try {
    // Some editors begin a file with a mark that is white space to us, and an error to the parser.
    const text = bytes.toString().trim();
    if (!text) return found(format.empty(), [format.emptyWarning], true);
    value = JSON.parse(text);
    if (!format.recognizes(value)) throw new Error("It holds nothing that this version knows.");
  } catch (error) {
    const reason = isUtf8(bytes) ? messageOf(error) : NOT_UTF8;
    return found(format.empty(), [format.malformedWarning + reason], false);
  }
  const { data, warnings } = format.normalize(value, new Date());
  // A letter in another encoding hides nothing else; the old file, which is kept, still has it.
  return found(data, warnings, isUtf8(bytes) && warnings.length === 0 && !isNewer(value, data));
}

/** A newer version of the application has more in its files than `normalize` looks for, and misses. */
const isNewer = (file: unknown, data: unknown): boolean =>
  Number(recordOf(file).version) > Number(recordOf(data).version);
