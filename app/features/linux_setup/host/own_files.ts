import { randomUUID } from "node:crypto";
import { chmod, copyFile, mkdir, readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { isLink } from "../../../host/files/entries.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { noneIfMissing } from "../../../shared/errors.ts";

/** Undefined for no file. */
async function contentsOf(path: string): Promise<Buffer | undefined> {
  return readFile(path).catch(noneIfMissing);
}

export const currentText = async (path: string): Promise<string> =>
  (await contentsOf(path))?.toString() ?? "";

export async function refuseLink(path: string): Promise<void> {
  if (await isLink(path)) throw new Error(`Setup will not replace a symbolic link: ${path}`);
}

/** Puts a file into the user's home, unless it is there already. What it replaces goes into the folder for backups. */
export async function putFile(
  path: string,
  contents: string | Buffer,
  mode: number,
  backupFolder: string,
): Promise<void> {
  await refuseLink(path);
  const before = await contentsOf(path);
  if (before?.equals(Buffer.from(contents))) return chmod(path, mode);
  if (before) {
    await mkdir(backupFolder, { recursive: true, mode: 0o700 });
    await copyFile(path, join(backupFolder, `${randomUUID()}-${basename(path)}`));
  }
  await writeFileWhole(path, contents, { mode });
}
