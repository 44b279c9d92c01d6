/** The editor works on files that only the host may touch; it asks for them through the application's page. */

import {
  forPageAndPhone,
  forPageOnly,
  type HostResult,
  narrowedForPhone,
  type PageMethods,
} from "../../../shared/page_api.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

/** A character's save, or the profile that all characters of an account share. */
export type EditorFileKind = "save" | "profile";

/** What the editor finds again the next time. Every path is absolute, or empty. */
export interface TarvEditorPrefs {
  version: 1;
  /** Of the Steam or Epic account that the saves belong to, as the user entered it. */
  steamId: string;
  sdkModsPath: string;
  lastSaveFile: string;
  lastSaveFolder: string;
  lastProfileFile: string;
  lastProfileFolder: string;
  lastExportFolder: string;
  lastLegitFolder: string;
  /** Empty as long as nothing was saved. */
  updated_at: string;
}

type Refused = HostResult & {
  ok: false;
  /** The player has chosen the place of the very file that he has changed: the editor may have to ask him first. */
  isOwnPlace?: true;
};

export interface EditorFile {
  ok: true;
  path: string;
  folder: string;
  name: string;
  /** The whole file. */
  base64: string;
  /** The account that the file's place tells, else the one that is remembered. */
  steamId: string;
  /** As they are now, where this has changed them. */
  prefs?: TarvEditorPrefs;
}

export interface EditorSaveRequest {
  /** Writes over `overwritePath`; otherwise the user chooses a place. */
  overwrite?: boolean;
  /** The file that was changed. What others have written there since is never written over. */
  overwritePath?: string;
  suggestedName?: string;
  /** What it is; without it, the path tells. */
  kind?: EditorFileKind;
  /** The whole file, as the game reads it. */
  base64: string;
  /** Whose save it is: in another account's folder, it becomes that one's. */
  account?: string;
}

interface EditorFileWritten {
  ok: true;
  path: string;
  name: string;
  folder: string;
  prefs: TarvEditorPrefs;
  /** What was written, where the save has become another account's. */
  sealed?: { base64: string; account: string };
}

/** What the player has to know before his save is replaced while he plays. */
export const MAY_BE_LOADED =
  "If the game has this save loaded, it soon writes over it, and the change is gone. Go to the game's main menu first.";

/** A save as it was before the editor wrote over it. */
export interface EarlierSave {
  id: string;
  /** When it was written. */
  savedAt: string;
}

type EarlierSavesReply = { ok: true; saves: EarlierSave[] } | Refused;

export const editorFileOperations = {
  loadTarvEditorPrefs: forPageAndPhone<[], StoreReadResult<TarvEditorPrefs>>(),
  /** What is left out stays as it is. */
  saveTarvEditorPrefs: narrowedForPhone<
    [changes: Partial<TarvEditorPrefs>],
    StoreWriteReply<TarvEditorPrefs>
  >(),
  tarvEditorOpenFile: forPageAndPhone<[kind?: EditorFileKind], EditorFile | Refused>(),
  /** The file that was opened or written last. */
  tarvEditorReopenFile: narrowedForPhone<[kind?: EditorFileKind], EditorFile | Refused>(),
  tarvEditorSaveFile: narrowedForPhone<[request: EditorSaveRequest], EditorFileWritten | Refused>(),
  /** Of the file at a path; the newest first. */
  tarvEditorEarlierSaves: forPageOnly<[path: string], EarlierSavesReply>(),
  tarvEditorPutSaveBack: forPageOnly<[path: string, id: string], HostResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof editorFileOperations> {}
}
