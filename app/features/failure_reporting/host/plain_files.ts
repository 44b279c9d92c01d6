import { lstat } from "node:fs/promises";
import { readWhole } from "../../../host/files/held_files.ts";

/** A link counts as what it is, not as what it leads to: that may be any file of this machine. */
export const statOf = (path: string) => lstat(path).catch(() => undefined);

export const isFolder = async (path: string): Promise<boolean> =>
  (await statOf(path))?.isDirectory() ?? false;

/** Nothing for a file that is missing, a link, or larger than this. */
export async function readPlainFile(
  path: string,
  maxBytes: number,
): Promise<{ bytes: Buffer; modifiedAt: Date } | undefined> {
  const file = await statOf(path);
  if (!file?.isFile() || file.size > maxBytes) return undefined;
  return { bytes: await readWhole(path), modifiedAt: file.mtime };
}
