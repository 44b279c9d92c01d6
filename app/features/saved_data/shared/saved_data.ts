import {
  forPageAndPhone,
  type HostResult,
  narrowedForPhone,
  type PageMethods,
} from "../../../shared/page_api.ts";
import type { UserDataFileDefinition } from "../../../shared/profile_stores.ts";
import type { DataCacheInfo } from "../../data_catalogs/shared/index.ts";

/** One of the user's files as it is now. A missing one has the size 0 and no time. */
export type UserDataFile = UserDataFileDefinition & { path: string } & (
    | { exists: boolean; size: number; modifiedAt: string }
    | { exists: false; error: string }
  );

/** What is said of a folder, or was done with it. */
export interface FolderReply extends HostResult {
  path: string;
  message: string;
}

export interface UserDataInfo extends FolderReply {
  files: UserDataFile[];
}

export interface UserDataBackup {
  version: 1;
  appVersion: string;
  exportedAt: string;
  userDataPath: string;
  /** By file name. */
  files: Record<string, UserDataBackupFile>;
}

export type UserDataBackupFile =
  { label: string; size: number; modifiedAt: string; content: string } | { label: string; error: string };

/** The page gets the path and names of what was written, the phone the backup itself. */
interface UserDataBackupReply extends HostResult {
  path?: string;
  files?: string[];
  download?: { name: string; mime: string; base64: string };
}

export const savedDataOperations = {
  getUserDataInfo: forPageAndPhone<[], UserDataInfo>(),
  openUserDataFolder: forPageAndPhone<[], FolderReply>(),
  exportUserDataBackup: narrowedForPhone<[], UserDataBackupReply>(),
  getDataCacheInfo: forPageAndPhone<[], DataCacheInfo>(),
  openDataCacheFolder: forPageAndPhone<[], DataCacheInfo>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof savedDataOperations> {}
}
