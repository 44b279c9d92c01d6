import { open, stat } from "node:fs/promises";
import { basename, dirname } from "node:path";
import { onceFree } from "../../../host/files/held_files.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import { allowedSaveExtension, normalizePathValue } from "./save_paths.ts";

export const SAVE_MAX_BYTES = 48 * 1024 * 1024;

export interface SaveFilePayload {
  ok: true;
  path: string;
  folder: string;
  name: string;
  bytes: Uint8Array;
}

/** Into memory that threads share: to copy a large save for one would keep the host from answering. */
async function readShared(path: string): Promise<Uint8Array> {
  const file = await onceFree(path, () => open(path));
  try {
    // Whoever has kept it from us until now may have written it.
    const { size } = await file.stat();
    const bytes = new Uint8Array(new SharedArrayBuffer(size));
    let end = 0;
    while (end < size) {
      const { bytesRead } = await file.read(bytes, end, size - end, end);
      // Somebody has just made it shorter.
      if (!bytesRead) break;
      end += bytesRead;
    }
    return bytes.subarray(0, end);
  } finally {
    await file.close();
  }
}

/** Never fails: what can't be read says why. */
export async function readSaveFilePayload(
  chosen: unknown,
): Promise<SaveFilePayload | { ok: false; message: string }> {
  const path = normalizePathValue(chosen);
  const refused = (message: string) => ({ ok: false, message }) as const;
  if (!path) return refused("No file path.");
  if (!allowedSaveExtension(path)) return refused("Choose a .sav, .yaml, .yml, or .txt file.");
  try {
    const file = await stat(path);
    if (!file.isFile()) return refused("That path is not a file.");
    if (file.size > SAVE_MAX_BYTES) {
      return refused("That save file is larger than the 48 MB editor limit.");
    }
    const bytes = await readShared(path);
    return { ok: true, path, folder: dirname(path), name: basename(path), bytes };
  } catch (error) {
    return refused(`Could not read file: ${messageOf(error)}`);
  }
}

/** Out of time, and out of memory. */
const TOO_LARGE: readonly string[] = ["ABORT_ERR", "ERR_WORKER_OUT_OF_MEMORY"];

/** For what a thread has thrown that works on a save. */
export function tellTooLarge(error: unknown): never {
  throw TOO_LARGE.includes(codeOf(error))
    ? new Error("This save is too large for this computer to read.")
    : error;
}
