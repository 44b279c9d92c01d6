/**
 * Every file that we put into a game's folder goes through here, whoever asks for it. What is to change is decided before
 * the first write, and looked at again right before its own.
 */

import { stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { entryAt } from "../../../../host/files/entries.ts";
import {
  FileOutOfReach,
  isHeld,
  onceFree,
  readWhole,
  removeFile,
} from "../../../../host/files/held_files.ts";
import { FolderOutOfReach, permissionsOf, writeFileWhole } from "../../../../host/files/write_whole.ts";
import { codeOf, messageOf } from "../../../../shared/errors.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import type { GameMachine } from "../game_machine.ts";
import { BACKUPS } from "../game_root.ts";
import { GameBusy } from "../running/game_idle.ts";
import { writeAsAdministrator } from "./elevated_write.ts";

export interface FileChange {
  path: string;
  contents: Uint8Array;
  /** What the decision was made on; none when there was no such file. */
  before: Uint8Array | undefined;
  /** Who may read and write the file, if not as usual. */
  mode?: number;
}

export interface Backup {
  path: string;
  /** None when it is there already. */
  changes: readonly FileChange[];
}

/** One component of an installation. */
export interface Step {
  /** Keep what it replaces, if nobody else has it. Those of all steps are written first, and stay. */
  backups?: readonly Backup[];
  changes: readonly FileChange[];
  /** Of no use in part: a failure takes back what was written of it. */
  undo?: true;
  /** Says that a file is no longer what the decision was made on. */
  changed(path: string): string;
}

interface Circumstances {
  machine: GameMachine;
  /** What it throws ends the installation. */
  beforeWrite?: () => Promise<void>;
  /** For what an administrator has to write. */
  stagingFolder: string;
}

const same = (one: Uint8Array | undefined, other: Uint8Array | undefined): boolean =>
  one && other ? Buffer.compare(one, other) === 0 : one === other;

/** The file that is there, if any. A folder or a link under our name is the user's own, and fails. */
export async function currentFile(path: string): Promise<Buffer | undefined> {
  const found = await entryAt(path);
  if (!found) return undefined;
  if (!found.isFile()) {
    throw new Error(`Setup preserved ${path}. Move this conflicting entry aside and retry.`);
  }
  return readWhole(path).catch(unlessTaken(path));
}

const notAsWritten = (path: string): Error =>
  new Error(
    `Installed file verification failed: ${path}. A virus scanner or another program may have changed it. Try again.`,
  );

/** A virus scanner may take a new file before it has its name, or withhold it: Windows has no word of its own for that. */
const unlessTaken =
  (path: string) =>
  (error: unknown): never => {
    const isTaken = ["ENOENT", "UNKNOWN"].includes(codeOf(error)) && !(error instanceof FileOutOfReach);
    throw isTaken ? notAsWritten(path) : error;
  };

/** None when the file already is as it is to be. */
export async function changeTo(path: string, contents: Uint8Array): Promise<FileChange[]> {
  const before = await currentFile(path);
  return same(before, contents) ? [] : [{ path, contents, before }];
}

/** Keeps contents for good, by their digest. */
export async function backupOf(
  gameRoot: string,
  kind: string,
  contents: Uint8Array,
  extension: string,
): Promise<Backup> {
  const path = join(gameRoot, BACKUPS, kind, `${await sha256(contents)}.${extension}`);
  return { path, changes: await changeTo(path, contents) };
}

/** Says whether an administrator had to allow it. */
export async function writeSteps(steps: readonly Step[], circumstances: Circumstances): Promise<boolean> {
  const { machine, stagingFolder, beforeWrite = async () => {} } = circumstances;
  const backups = steps.map(
    ({ backups = [], changed }): Step => ({
      changes: backups.flatMap(({ changes }) => changes),
      changed,
    }),
  );
  const inOrder = [...backups, ...steps];
  const written = new Set<FileChange>();
  let isElevated = false;

  const needsAdministrator = (error: unknown) =>
    machine.platform === "win32" &&
    isHeld(error) &&
    (error instanceof FolderOutOfReach || !(error instanceof FileOutOfReach));

  /** All at once: the user is asked each time. */
  async function writeRest(): Promise<void> {
    const left = inOrder.flatMap(({ changes }) => changes).filter((change) => !written.has(change));
    await writeAsAdministrator(left, stagingFolder, machine);
    isElevated = true;
    for (const change of left) written.add(change);
  }

  async function writeStep(step: Step): Promise<void> {
    const done: FileChange[] = [];
    try {
      for (const change of step.changes) {
        if (written.has(change)) continue;
        await beforeWrite();
        try {
          await write(change, step);
        } catch (error) {
          if (!needsAdministrator(error)) throw error;
          await writeRest();
          return;
        }
        done.push(change);
        await verify(change);
        written.add(change);
      }
    } catch (error) {
      // What stands there is whole, and must not change any more once the game has started.
      if (!step.undo || error instanceof GameBusy) throw error;
      throw await takenBack(done, error, step);
    }
  }

  // Found only in its turn, a write-protected file would leave the game with half of an installation.
  for (const { path, mode } of inOrder.flatMap(({ changes }) => changes)) await permissionsOf(path, mode);
  for (const step of inOrder) await writeStep(step);
  // A virus scanner may have taken the first ones away while the last ones were written.
  for (const change of written) await verify(change);
  return isElevated;
}

async function write(
  { path, contents, before, mode }: FileChange,
  { backups, changed }: Step,
): Promise<void> {
  const lastLook = async () => {
    if (!same(await currentFile(path), before)) throw new Error(changed(path));
  };
  // A write in place that is cut off leaves half a file.
  const isKept = backups !== undefined;
  if (before && isKept && (await stat(path)).nlink > 1) {
    await lastLook();
    await writeInPlace(path, contents, before);
  } else {
    const options = { lastLook, onlyNew: !before, ...(mode !== undefined && { mode }) };
    await writeFileWhole(path, contents, options).catch(unlessTaken(path));
  }
}

/** Mod managers link the game's files from folders of their own, where they are to change as well. */
async function writeInPlace(path: string, contents: Uint8Array, before: Uint8Array): Promise<void> {
  const put = (bytes: Uint8Array) => onceFree(path, () => writeFile(path, bytes, { flush: true }));
  try {
    await put(contents);
  } catch (error) {
    await put(before);
    throw error;
  }
}

async function verify({ path, contents }: FileChange): Promise<void> {
  if (!same(await currentFile(path), contents)) throw notAsWritten(path);
}

/** Brings back what was there before, the last one first. Gives the error to tell. */
async function takenBack(done: readonly FileChange[], error: unknown, step: Step): Promise<unknown> {
  const failures: string[] = [];
  for (const { path, contents, before, ...rest } of done.toReversed()) {
    try {
      const there = await currentFile(path);
      // A virus scanner may have left nothing of ours.
      if (before) await write({ ...rest, path, contents: before, before: there && contents }, step);
      else if (same(there, contents)) await removeFile(path);
    } catch (failure) {
      failures.push(`${path}: ${messageOf(failure)}`);
    }
  }
  if (!failures.length) return error;
  const kept = step.backups?.map(({ path }) => path).join(", ");
  const incomplete = `${messageOf(error)}; rollback incomplete: ${failures.join("; ")}`;
  return new Error(kept ? `${incomplete.replace(/\.?$/, ".")} Backups: ${kept}` : incomplete);
}
