import { existsSync } from "node:fs";
import {
  chmod,
  chown,
  link,
  lstat,
  mkdir,
  open,
  readlink,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from "node:fs/promises";
import { basename, dirname, resolve } from "node:path";
import { codeOf, noneIfMissing } from "../../shared/errors.ts";
import { FileOutOfReach, onceFree } from "./held_files.ts";
import { temporaryFor } from "./unfinished_writes.ts";

interface WholeWrite {
  /** Who may read and write the file. Without it, that stays as it is. */
  mode?: number;
  /**
   * Runs right before the new file takes the place of the old one, and again when another program has kept that open
   * meanwhile: it may have written something newer. What it throws keeps the old one.
   */
  lastLook?: () => Promise<void>;
  /** Fail when there is a file by now. */
  onlyNew?: boolean;
  /**
   * For a copy of what is written over next: without it, a power cut could leave the new contents there, and the copy
   * nowhere.
   */
  isBackup?: boolean;
}

const MAY_BE_WRITTEN = 0o222;
const PERMISSIONS = 0o777;

/**
 * Replaces a file, or creates it with its folder. Whatever happens meanwhile, the old one or the new one is there
 * whole. A link stays one, and its file is replaced. One write of a file at a time: see `queueSettingsWrite`.
 */
export async function writeFileWhole(
  path: string,
  contents: string | Uint8Array,
  { mode, lastLook, onlyNew, isBackup }: WholeWrite = {},
): Promise<void> {
  await mkdir(dirname(path), { recursive: true }).catch((error) => {
    throw inPlainWords(error, path);
  });
  const place = await behindLink(path);
  const permissions = await permissionsOf(place, mode);
  const temporary = temporaryFor(place);
  // Where another program kept us from removing it, it may by now be a second name of the file.
  if (existsSync(temporary)) await onceFree(place, () => rm(temporary, { force: true }));
  try {
    await writeFile(temporary, contents, { mode: permissions, flush: true }).catch((error) => {
      throw inPlainWords(error, place);
    });
    // Some disks know no such rights.
    if (permissions) await keepRights(temporary, permissions, place).catch(() => {});
    await onceFree(place, async () => {
      await lastLook?.();
      await (onlyNew ? nameAnew(temporary, place) : rename(temporary, place));
    });
    if (onlyNew) await removeNow(temporary);
    if (isBackup) await settleName(place);
  } catch (error) {
    await removeNow(temporary);
    throw error;
  }
}

/**
 * Linux takes from a new file what those are not to allow, and gives it to our own group, which is not to get what that of
 * the old one was allowed.
 */
async function keepRights(temporary: string, permissions: number, place: string): Promise<void> {
  const before = await stat(place).catch(noneIfMissing);
  if (before) await chown(temporary, -1, before.gid);
  await chmod(temporary, permissions);
}

/** The disk may learn of a file's new name long after its contents, unless it is asked to. */
async function settleName(path: string): Promise<void> {
  const file = await onceFree(path, () => open(path, "r+"));
  await file.sync().finally(() => file.close());
}

/** An administrator may still be allowed to write there. */
export class FolderOutOfReach extends FileOutOfReach {}

/** Where Windows protects a folder from unknown programs, it may say that the new file "does not exist". */
const REFUSED_BY_FOLDER: readonly string[] = ["EACCES", "ENOENT", "EPERM", "EROFS"];

const PERMISSION =
  process.platform === "win32"
    ? 'If Windows protects it ("Controlled folder access"), allow this application there, then try again.'
    : "Make sure that it is there and that you may write to it, then try again.";

/** Why there can be no new file here; anything else stays as it is. */
export function inPlainWords(error: unknown, path: string): unknown {
  const code = codeOf(error);
  if (code === "ENOSPC")
    return new FileOutOfReach("The disk is full. Make room on it, then try again.", error);
  if (!REFUSED_BY_FOLDER.includes(code)) return error;
  return new FolderOutOfReach(`The folder of ${basename(path)} takes no new files. ${PERMISSION}`, error);
}

/** What can't be removed now goes at the next start. */
const removeNow = (temporary: string): Promise<void> => rm(temporary, { force: true }).catch(() => {});

/** What a disk answers that knows no second names for a file. */
export const knowsNoHardLinks = (error: unknown): boolean =>
  ["EISDIR", "EMLINK", "ENOSYS", "ENOTSUP", "EOPNOTSUPP", "EPERM", "EXDEV"].includes(codeOf(error));

/** Never takes the place of another file, as a rename would. */
async function nameAnew(path: string, name: string): Promise<void> {
  try {
    await link(path, name);
  } catch (error) {
    if (!knowsNoHardLinks(error)) throw error;
    await rename(path, name);
  }
}

/** Also for a link whose file is still to be made. */
async function behindLink(path: string): Promise<string> {
  const isLink = await lstat(path).then(
    (found) => found.isSymbolicLink(),
    () => false,
  );
  if (!isLink) return path;
  return realpath(path).catch(async () => resolve(dirname(path), await readlink(path)));
}

/**
 * Of the file that is there, if any. Fails for one that is write-protected: its owner wants it as it is. Whoever says who
 * may write there replaces it all the same, but for Windows, which refuses that.
 */
export async function permissionsOf(path: string, mode?: number): Promise<number | undefined> {
  if (mode !== undefined && process.platform !== "win32") return mode;
  const found = await stat(path).catch(() => undefined);
  if (!found || found.mode & MAY_BE_WRITTEN) return mode ?? (found && found.mode & PERMISSIONS);
  throw new FileOutOfReach(
    `${basename(path)} is write-protected. Allow changes to the file, then try again.`,
  );
}
