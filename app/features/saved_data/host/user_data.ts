import { type FileHandle, mkdir, open, stat } from "node:fs/promises";
import { join } from "node:path";
import { onceFree } from "../../../host/files/held_files.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import type { UserDataFileDefinition } from "../../../shared/profile_stores.ts";
import type { UserDataBackup, UserDataBackupFile, UserDataFile, UserDataInfo } from "../shared/saved_data.ts";

export async function userDataInfo(
  profile: string,
  definitions: readonly UserDataFileDefinition[],
): Promise<UserDataInfo> {
  await mkdir(profile, { recursive: true });
  return {
    ok: true,
    path: profile,
    files: await Promise.all(definitions.map((definition) => examine(profile, definition))),
    message: "Saved data is stored outside the install folder and should survive application updates.",
  };
}

async function examine(profile: string, definition: UserDataFileDefinition): Promise<UserDataFile> {
  const file = { ...definition, path: join(profile, definition.fileName) };
  try {
    const { size, mtime } = await stat(file.path);
    return { ...file, exists: true, size, modifiedAt: mtime.toISOString() };
  } catch (error) {
    if (codeOf(error) === "ENOENT") return { ...file, exists: false, size: 0, modifiedAt: "" };
    return { ...file, exists: false, error: messageOf(error) };
  }
}

export async function createUserDataBackup(
  profile: string,
  definitions: readonly UserDataFileDefinition[],
  appVersion: string,
  now: Date,
): Promise<UserDataBackup> {
  // Where there can be no profile this fails: a backup without files would look like one.
  await mkdir(profile, { recursive: true });
  const files: UserDataBackup["files"] = {};
  for (const { fileName, label } of definitions) {
    const file = await readForBackup(join(profile, fileName), label);
    if (file) files[fileName] = file;
  }
  return { version: 1, appVersion, exportedAt: now.toISOString(), userDataPath: profile, files };
}

async function readForBackup(path: string, label: string): Promise<UserDataBackupFile | undefined> {
  let file: FileHandle | undefined;
  try {
    // It may be replaced meanwhile; what is open stays the same file, and so its time belongs to its text.
    file = await onceFree(path, () => open(path));
    const { mtime } = await file.stat();
    const bytes = await file.readFile();
    return { label, size: bytes.length, modifiedAt: mtime.toISOString(), content: bytes.toString() };
  } catch (error) {
    return codeOf(error) === "ENOENT" ? undefined : { label, error: messageOf(error) };
  } finally {
    await file?.close();
  }
}
