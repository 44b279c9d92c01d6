import {
  forPageAndPhone,
  type HostResult,
  narrowedForPhone,
  type PageMethods,
} from "../../../shared/page_api.ts";
import type { StoreWriteReply } from "../../../shared/profile_stores.ts";
import type { SerialBookmarksFile } from "./saved_items.ts";

/** What an import from a character's save would bring. The codes stay in the host. */
export interface SaveItemsSummary {
  /** The character's. */
  name: string;
  /** Empty when the save has none. */
  level: string;
  suggestedFolder: string;
  /** The numbers of items. */
  backpack: number;
  equipped: number;
}

export interface SavePreviewRequest {
  /** Reads the file once more that was chosen last. */
  retry?: boolean;
  /** The id of the account that the save belongs to. */
  account?: string;
  /** A phone sends the file along: it has no dialog on this computer. */
  file?: { name: string; base64: string };
}

export type SavePreviewReply =
  | ({
      ok: true;
      file: string;
      /** Of the items, the backpack's first. */
      names: readonly string[];
    } & SaveItemsSummary)
  | (HostResult & { ok: false; needsAccount?: boolean });

export interface SaveImportRequest {
  mode: "new" | "existing";
  folder: string;
  /** Leaves out the codes that the folder has already. */
  skipDuplicates?: boolean;
}

export interface SaveImportOutcome {
  imported: number;
  skipped: number;
  /** The folder, as it is now called. */
  destination: string;
}

export type SaveImportReply =
  | (Extract<StoreWriteReply<SerialBookmarksFile>, { ok: true }> & SaveImportOutcome)
  | Extract<StoreWriteReply<SerialBookmarksFile>, { ok: false }>;

export const saveImportOperations = {
  previewSaveItems: narrowedForPhone<[request: SavePreviewRequest], SavePreviewReply>(),
  /** Puts the items of the caller's last preview into a folder. The caller takes over the list of the reply. */
  commitSaveItems: forPageAndPhone<[request: SaveImportRequest], SaveImportReply>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof saveImportOperations> {}
}
