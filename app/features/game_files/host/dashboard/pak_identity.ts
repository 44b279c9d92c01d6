/**
 * Tells the archives apart that bring a dashboard into the game. They are large and looked at every ten seconds, so none
 * is read again unless it has changed.
 */

import { lstat, open } from "node:fs/promises";
import { relative } from "node:path";
import { sha256File } from "../../../../host/files/sha256_file.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";
import { COMPETING_PAK, OUR_PAK } from "./bundle.ts";
import { filesBelow } from "./files_below.ts";

type Look = (path: string, size: number) => Promise<string | boolean>;

export function createPakIdentity() {
  const known = new Map<string, { stamp: string; found: string | boolean }>();

  async function look(kind: string, path: string, examine: Look): Promise<string | boolean | undefined> {
    const before = await stampOf(path);
    if (!before) return undefined;
    const key = `${kind}:${path}`;
    const last = known.get(key);
    if (last?.stamp === before.stamp) return last.found;
    const found = await examine(path, before.size);
    if ((await stampOf(path))?.stamp !== before.stamp) {
      throw new Error(`File changed while checking ${path}. Retry after the write finishes.`);
    }
    known.set(key, { stamp: before.stamp, found });
    return found;
  }

  return {
    /** Its SHA-256; none when there is no such file. */
    identify: async (path: string) => (await look("hash", path, sha256File)) as string | undefined,

    /** Further archives with a dashboard, as paths below the folder. */
    async extraDashboards(paks: string): Promise<string[]> {
      const isOurs = (path: string) => [OUR_PAK, COMPETING_PAK].some((name) => samePath(path, name));
      const extra: string[] = [];
      const files = await filesBelow(paks, "SHiFT PAK directory scan exceeded its limit.");
      for (const file of files.filter((path) => path.toLowerCase().endsWith(".pak"))) {
        const path = relative(paks, file);
        if (!isOurs(path) && (await look("index", file, overridesDashboard))) extra.push(path);
      }
      return extra;
    },
  };
}

const samePath = (one: string, other: string): boolean =>
  process.platform === "win32" ? one.toLowerCase() === other.toLowerCase() : one === other;

/** Changes with the file. */
async function stampOf(path: string): Promise<{ stamp: string; size: number } | undefined> {
  const stats = await lstat(path, { bigint: true }).catch(noneIfMissing);
  if (!stats) return undefined;
  if (!stats.isFile()) throw new Error(`Expected a regular file at ${path}. Existing entry preserved.`);
  const { dev, ino, size, mtimeNs, ctimeNs } = stats;
  return { stamp: [dev, ino, size, mtimeNs, ctimeNs].join(), size: Number(size) };
}

const FOOTER_SIZE = 44;
const MAGIC = 0x5a6f12e1;
const VERSION = 3;
const LARGEST_INDEX = 64n * 1024n * 1024n;

/** Whether the archive has a dashboard, as the index at its end tells. */
async function overridesDashboard(path: string, size: number): Promise<boolean> {
  if (size < FOOTER_SIZE) return false;
  const file = await open(path);
  try {
    const read = async (length: number, position: number) => {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
      return buffer.subarray(0, bytesRead);
    };
    const end = size - FOOTER_SIZE;
    const footer = await read(FOOTER_SIZE, end);
    if (footer.length < FOOTER_SIZE) return false;
    if (footer.readUInt32LE(0) !== MAGIC || footer.readUInt32LE(4) !== VERSION) return false;
    const [start, length] = [footer.readBigUInt64LE(8), footer.readBigUInt64LE(16)];
    if (length > LARGEST_INDEX || start + length > end) return false;
    const index = await read(Number(length), Number(start));
    return index.subarray(0, 512).includes("UX/") && index.includes("dashboard_controller.js");
  } finally {
    await file.close();
  }
}
