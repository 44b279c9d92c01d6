/**
 * The form in which a folder of saved items is shared. The page, the host and the library itself go by these rules,
 * and all three must come to the same text for the same folder: its digest tells whether it arrived as it was sent.
 */

import { isItemSerial } from "../../../shared/item_serial.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { sha256 } from "../../../shared/sha256.ts";
import {
  DEFAULT_FOLDER,
  freeFolderName,
  LONGEST_FOLDER,
  pathWithin,
  type SerialBookmark,
  type SerialBookmarksFile,
} from "../../saved_items/shared/index.ts";

export interface CommunityItem {
  name: string;
  /** The path of its subfolder, empty for the shared folder itself. */
  folder: string;
  serial: string;
}

export interface CommunityFolder {
  version: 1;
  title: string;
  creator: string;
  description: string;
  /** The paths of all subfolders, also of those that hold no item. */
  folders: string[];
  items: CommunityItem[];
}

/** How large a folder's text may be. */
export const MAX_BYTES = 16 * 1024 * 1024;

/** Names a folder in the library: a UUID of version 4. */
export const ID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

/** All but tab, line feed and carriage return. */
const CONTROL_CHARACTER = /[^\P{Cc}\t\n\r\u007f-\u009f]/u;

interface TextRule {
  label: string;
  longest: number;
  mayBeEmpty?: true;
}

const TITLE: TextRule = { label: "Folder title", longest: 80 };
const CREATOR: TextRule = { label: "Display name", longest: 80 };
const DESCRIPTION: TextRule = { label: "Description", longest: 2000, mayBeEmpty: true };
const ITEM_NAME: TextRule = { label: "Item name", longest: 180 };
const SUBFOLDER: TextRule = { label: "Subfolder", longest: 160, mayBeEmpty: true };
const DESTINATION: TextRule = { label: "Destination folder", longest: 80 };

function textBy({ label, longest, mayBeEmpty }: TextRule, value: unknown): string {
  if (typeof value !== "string") throw new Error(`${label} must be text.`);
  const text = value.trim();
  if ((!text && !mayBeEmpty) || text.length > longest || CONTROL_CHARACTER.test(text)) {
    throw new Error(`${label} is empty, too long, or contains control characters.`);
  }
  return text;
}

function subfolderOf(value: unknown): string {
  const path = textBy(SUBFOLDER, value ?? "");
  if (!path) return "";
  const names = path.split("/").map((name) => name.trim());
  if (names.some((name) => ["", ".", ".."].includes(name) || name.includes("\\"))) {
    throw new Error("Invalid subfolder path.");
  }
  return names.join(" / ");
}

function itemOf(value: unknown, place: number): CommunityItem {
  const { name, folder, serial } = recordOf(value);
  if (typeof serial !== "string" || !isItemSerial(serial)) {
    throw new Error(`Item ${place + 1} is not one encoded @U code.`);
  }
  return { name: textBy(ITEM_NAME, name || `Saved item ${place + 1}`), folder: subfolderOf(folder), serial };
}

/** The same for the same folder, whoever asks: the order of the fields is part of it. */
const canonicalText = (folder: CommunityFolder): string => JSON.stringify(folder);

/** Takes the digest of a folder that `normalize` has made. */
export const folderDigest = (folder: CommunityFolder): Promise<string> => sha256(canonicalText(folder));

/** Fails with a sentence for the user when the input is no folder that can be shared. */
export function normalize(input: unknown): CommunityFolder {
  const { version, title, creator, description, folders, items } = recordOf(input);
  if (version !== 1 || !Array.isArray(items) || items.length === 0) {
    throw new Error("Choose a folder containing items.");
  }
  const folder: CommunityFolder = {
    version,
    title: textBy(TITLE, title),
    creator: textBy(CREATOR, creator),
    description: textBy(DESCRIPTION, description ?? ""),
    folders: [...new Set(Array.isArray(folders) ? folders.map(subfolderOf) : [])],
    items: items.map(itemOf),
  };
  if (new TextEncoder().encode(canonicalText(folder)).length > MAX_BYTES) {
    throw new Error(
      "This folder exceeds the 16 MB sharing size. Split it into smaller folders; nothing was uploaded.",
    );
  }
  return folder;
}

/** What a folder says of itself beside its items. */
type FolderDetails = Pick<CommunityFolder, "title" | "creator" | "description">;

/** A folder of the saved items, with its subfolders. */
export function exportFolder(
  bookmarks: readonly Pick<SerialBookmark, "name" | "group" | "serial">[],
  folders: readonly string[],
  selected: string,
  { title, creator, description }: FolderDetails,
): CommunityFolder {
  if (!selected) throw new Error("Choose a bookmark folder to submit.");
  return normalize({
    version: 1,
    title,
    creator,
    description,
    folders: folders.flatMap((path) => pathWithin(path, selected) ?? []),
    items: bookmarks.flatMap(({ name, serial, group }) => {
      const folder = pathWithin(group, selected);
      return folder === undefined ? [] : { name, folder, serial };
    }),
  });
}

/** The saved items with those of a shared folder behind them, in a new folder of their own. */
export function importFolder(
  data: unknown,
  existing: Pick<SerialBookmarksFile, "bookmarks" | "folders">,
  idFactory: () => string,
  requestedName: string,
): SerialBookmarksFile & { destination: string } {
  const folder = normalize(data);
  const taken = [...existing.folders, ...existing.bookmarks.map(({ group }) => group || DEFAULT_FOLDER)];
  const wanted = textBy(DESTINATION, requestedName || folder.title).replace(/[/\\]/g, "-");
  const destination = freeFolderName(wanted, taken);

  const pathOf = (subfolder: string): string => {
    const path = subfolder ? `${destination} / ${subfolder}` : destination;
    // The saved items would cut it off, and so put it into another folder.
    if (path.length > LONGEST_FOLDER) {
      throw new Error("A subfolder path is too long to import. Choose a shorter destination name.");
    }
    return path;
  };
  const now = new Date().toISOString();
  const rows = folder.items.map(
    ({ name, serial, folder }): SerialBookmark => ({
      id: idFactory(),
      name,
      group: pathOf(folder),
      serial,
      created_at: now,
      updated_at: now,
      source: "Community folder",
    }),
  );
  const folders = [...taken, destination, ...folder.folders.map(pathOf), ...rows.map(({ group }) => group)];
  return {
    destination,
    version: 1,
    bookmarks: [...existing.bookmarks, ...rows],
    folders: [...new Set(folders)],
  };
}
