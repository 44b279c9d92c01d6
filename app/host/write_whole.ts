import { mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { mkdir, rename, rm, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { codeOf } from "../shared/errors.ts";

// Two processes may write the same file; each needs a temporary one of its own.
const temporaryOf = (path: string) => `${path}.${process.pid}.tmp`;

interface WholeWrite {
  mode?: number;
  /** Fail at once when another program has the file open: it may be writing something newer. */
  once?: true;
  /** Runs when the new file only has to take the place of the old one; what it throws keeps the old one. */
  lastLook?: () => Promise<void>;
}

/**
 * Replaces a file, or creates it with its folder. Whatever happens meanwhile, the old one or the new one is there
 * whole. One write of a file at a time: see `queueSettingsWrite`.
 */
export async function writeFileWhole(
  path: string,
  contents: string | Uint8Array,
  { once, lastLook, ...options }: WholeWrite = {},
): Promise<void> {
  const temporary = temporaryOf(path);
  await mkdir(dirname(path), { recursive: true });
  try {
    await writeFile(temporary, contents, { ...options, flush: true });
    await lastLook?.();
    await (once ? rename : replaceFile)(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}

/** Windows refuses while another program has one of the files open: virus scanners and backups do so for a moment. */
async function replaceFile(temporary: string, path: string): Promise<void> {
  for (let pauseMs = 10; ; pauseMs *= 2) {
    try {
      return await rename(temporary, path);
    } catch (error) {
      if (pauseMs > 1000 || !["EACCES", "EBUSY", "EPERM"].includes(codeOf(error))) throw error;
      await delay(pauseMs);
    }
  }
}

/** `writeFileWhole` at once, for small files and for the last moment of a process. */
export function writeFileWholeSync(path: string, text: string): void {
  const temporary = temporaryOf(path);
  mkdirSync(dirname(path), { recursive: true });
  try {
    writeFileSync(temporary, text, { flush: true });
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
