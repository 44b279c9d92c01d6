/** What the practice library keeps, without its network. */

import { createHash } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { type CommunityFolder, communityFolderContract } from "../../app/features/community/shared/index.ts";
import { queueSettingsWrite } from "../../app/host/files/write_queue.ts";
import { writeFileWhole } from "../../app/host/files/write_whole.ts";
import { inventedItems } from "./invented_items.ts";
import { pictureFile } from "./item_pictures.ts";
import { idOf } from "./shared_folders.ts";

/**
 * One object per folder, shared by the maps of entries and of pictures and changed in place.
 * Replacing it by a copy in one map would leave the other with an old status.
 */
export interface LibraryEntry {
  id: string;
  folder: CommunityFolder;
  status: "pending" | "approved" | "rejected" | "withdrawn";
  review_note: string;
  /** The digest of its submitter's key; the folders that were here before have none. */
  owner?: string;
}

interface Picture {
  file: string;
  title: string;
  entry: LibraryEntry;
}

/**
 * An error that carries the HTTP status to answer with. The server turns errors of other kinds
 * into 400.
 */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export const sha256 = (content: string | Buffer): string =>
  createHash("sha256").update(content).digest("hex");

/** The items that have one, by their codes. */
const PICTURED = new Map(
  inventedItems.filter(({ type }) => existsSync(pictureFile(type))).map((item) => [item.serial, item]),
);

export interface LibraryContents {
  /** The newest last. */
  folders?: readonly CommunityFolder[];
  /** Where submissions are kept; nowhere when left out. */
  file?: string;
}

/**
 * Given folders come first and count as approved; then those in the file are added with the status
 * they had when written. Should both have the same id, the one from the file wins.
 */
export function createLibraryEntries({ folders = [], file }: LibraryContents) {
  const entries = new Map<string, LibraryEntry>();
  /** Each is as public as its folder, and so has an address of its own there. */
  const pictures = new Map<string, Picture>();
  // Made of the folder's id and the item's code, so the same item has a different address in each
  // folder, while a repeated code within one folder shares its address. `keep` and `detailsOf`
  // must both use this, or the addresses shown lead nowhere.
  const pictureId = ({ id }: LibraryEntry, serial: string): string => sha256(`${id} ${serial}`).slice(0, 32);

  // Items without a picture are passed over here, and `detailsOf` later leaves them out because it
  // finds nothing under their id.
  function keep(entry: LibraryEntry): void {
    entries.set(entry.id, entry);
    for (const { serial } of entry.folder.items) {
      const item = PICTURED.get(serial);
      if (item) {
        pictures.set(pictureId(entry, serial), { entry, title: item.name, file: pictureFile(item.type) });
      }
    }
  }

  for (const folder of folders) keep({ id: idOf(folder), folder, status: "approved", review_note: "" });
  if (file && existsSync(file)) for (const entry of JSON.parse(readFileSync(file, "utf8"))) keep(entry);

  function write(): void {
    // Only submissions have an owner, so the folders given at the start never get into the file.
    const submitted = [...entries.values()].filter(({ owner }) => owner);
    // Nobody waits for this write, so a reply may go out before the file is there. The JSON is
    // made when the queue calls the function, from the shared entries as they are by then.
    if (file) void queueSettingsWrite(file, () => writeFileWhole(file, JSON.stringify(submitted)));
  }

  function entryOf(id: string): LibraryEntry {
    const entry = entries.get(id);
    if (!entry) throw new Refusal(404, "The library has no such folder.");
    return entry;
  }

  // An unknown id gives 404 before the key is looked at. Folders without an owner match no key, so
  // nobody can withdraw them.
  function ownEntry(id: string, key: string): LibraryEntry {
    const entry = entryOf(id);
    if (entry.owner !== sha256(key)) throw new Refusal(403, "This submission belongs to somebody else.");
    return entry;
  }

  function decide(entry: LibraryEntry, status: LibraryEntry["status"], review_note: string): LibraryEntry {
    Object.assign(entry, { status, review_note });
    write();
    return entry;
  }

  return {
    /** The newest first. */
    withStatus: (wanted: LibraryEntry["status"]) =>
      [...entries.values()].filter(({ status }) => status === wanted).reverse(),

    publicEntry(id: string): LibraryEntry {
      const entry = entryOf(id);
      // The same answer as for an unknown id, so it does not tell that a folder is waiting or was
      // rejected.
      if (entry.status !== "approved") throw new Refusal(404, "The library has no such folder.");
      return entry;
    },
    ownEntry,

    // Sending an id again with the same key returns the entry as it stands, even if it has been
    // reviewed since, and ignores the folder sent along. With another key it ends in 403.
    submit(id: string, folder: unknown, key: string): LibraryEntry {
      if (!communityFolderContract.ID.test(id) || !key) throw new Refusal(400, "This is no submission.");
      // Whoever got no reply sends it once more.
      if (entries.has(id)) return ownEntry(id, key);
      // Before anything is kept, so a folder on which this throws leaves no entry behind.
      const normal = communityFolderContract.normalize(folder);
      keep({ id, folder: normal, status: "pending", review_note: "", owner: sha256(key) });
      write();
      return entryOf(id);
    },
    withdraw: (id: string, key: string) => decide(ownEntry(id, key), "withdrawn", ""),
    review: (id: string, status: "approved" | "rejected", note = "") => decide(entryOf(id), status, note),

    picture(id: string, key: string): Buffer {
      const picture = pictures.get(id);
      if (!picture) throw new Refusal(404, "The library has no such picture.");
      // Called only for its refusal: until approval, and again after a rejection or withdrawal,
      // the picture is for the submitter alone.
      if (picture.entry.status !== "approved") ownEntry(picture.entry.id, key);
      return readFileSync(picture.file);
    },
    /** How the library shows the items of a folder, by the digests of their codes. */
    detailsOf: (entry: LibraryEntry, address: string) =>
      Object.fromEntries(
        entry.folder.items.flatMap(({ serial }) => {
          const id = pictureId(entry, serial);
          const title = pictures.get(id)?.title;
          const image = { image_url: `${address}/images/${id}`, image_source: "Practice screenshot" };
          return title ? [[sha256(serial), { title_source: "QEB", title, ...image }]] : [];
        }),
      ),
  };
}
