import { forPageAndPhone, forPageOnly, type PageMethods } from "../../../shared/page_api.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";
import { DEFAULT_FOLDER } from "./folder_names.ts";

/**
 * What the player writes of an item himself, in the form's field of that name, and what a new item has there. A row
 * more, and its field, is all that another text needs.
 */
export const WRITTEN_TEXTS = {
  name: "",
  /** The path of its folder: "Weapons / Shotguns". */
  group: DEFAULT_FOLDER,
  /** One item code, or several lines of them. */
  serial: "",
};

/** What an item may carry along from the catalog that it came from, in the order of the file. */
export const BOOKMARK_DETAILS = [
  "source",
  "listing",
  "type",
  "manufacturer",
  "rarity",
  "creator",
  "classification",
  "url",
  "tags",
  "notes",
  "source_name",
  "name_source",
  "image_url",
  "image_source",
  "image_serial_hash",
  "brevane_validator",
  "brevane_validator_detail",
] as const;

export type WrittenTexts = typeof WRITTEN_TEXTS;
type ItsOwn = "name" | "group" | "serial";
type Detail = (typeof BOOKMARK_DETAILS)[number] | Exclude<keyof WrittenTexts, ItsOwn>;

/** One saved item. */
export interface SerialBookmark extends Pick<WrittenTexts, ItsOwn>, Partial<Record<Detail, string>> {
  id: string;
  created_at: string;
  updated_at: string;
  decoded_identity?: Record<string, unknown>;
}

export interface SerialBookmarksFile {
  version: 1;
  bookmarks: SerialBookmark[];
  /** Every folder, also those that hold no item. */
  folders: string[];
}

/** The whole list as a caller wants it; without `folders`, those of the file stay. */
interface BookmarksToSave {
  version?: 1;
  bookmarks: readonly (Omit<SerialBookmark, "tags"> & { tags?: string | string[] })[];
  folders?: readonly string[];
}

/** The id stands for an item that both sides have. */
export type ItemOrId = SerialBookmark | string;

/** The list as the page and the host hand it to each other, who both know most of its items. */
export interface ShortList {
  bookmarks: readonly ItemOrId[];
  folders: readonly string[];
}

export const savedItemsOperations = {
  /**
   * Who loads the list is taken to hold it from then on: what its next save leaves out is deleted. Whoever only
   * looks, beside the list that the same page edits, asks for it `readOnly`.
   */
  loadSerialBookmarks: forPageAndPhone<
    [options?: { readOnly?: boolean }],
    StoreReadResult<SerialBookmarksFile>
  >(),
  /** The caller takes over the list of the reply: others may have added to it. */
  saveSerialBookmarks: forPageAndPhone<[list: BookmarksToSave], StoreWriteReply<SerialBookmarksFile>>(),
  /** The same for the page, in short. */
  saveShortBookmarks: forPageOnly<[list: ShortList], StoreWriteReply<ShortList>>(),
  /** What the application calls the items of these codes. One whose name nobody knows is missing. */
  savedItemNames: forPageOnly<[serials: readonly string[]], Record<string, string>>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof savedItemsOperations> {}
}
