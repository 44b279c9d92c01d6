import type { HostResult } from "./page_api.ts";

/** One of the files in the profile that the user can see and back up. */
export interface UserDataFileDefinition {
  key: string;
  label: string;
  fileName: string;
}

/** What is read from one of the user's files. `data` can always be used: it is empty where nothing was readable. */
export interface StoreReadResult<Data> extends HostResult {
  data: Data;
  /** What was left out of `data`, and why, in sentences for the user. */
  warnings: string[];
}

/** `data` is what now stands in the file: names, ids and limits may have changed it. */
export type StoreWriteReply<Data> =
  { ok: true; data: Data; warnings: string[] } | { ok: false; message: string };

/** What the user has noted about a favorite, whatever it is a favorite of. */
export interface FavoriteNotes {
  label: string;
  note: string;
  created_at: string;
  updated_at: string;
}
