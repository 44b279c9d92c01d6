import { createHash } from "node:crypto";
import { profileStore } from "../../../host/profile_stores/profile_store.ts";
import { fileWith, shortened, storedText, storedTime } from "../../../host/profile_stores/stored_fields.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { oneLine } from "../../../shared/one_line.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import {
  BOOKMARK_DETAILS,
  type SerialBookmark,
  type SerialBookmarksFile,
  WRITTEN_TEXTS,
  type WrittenTexts,
} from "../shared/saved_items.ts";

export const BOOKMARKS_FILENAME = "serial_bookmarks.json";
const BOOKMARKS_VERSION = 1;

const NAME_LIMIT = 180;
const DETAIL_LIMIT = 4096;
const ID_LIMIT = 96;

type RawRecord = Record<string, unknown>;

export const emptyBookmarks = (): SerialBookmarksFile => ({
  version: BOOKMARKS_VERSION,
  bookmarks: [],
  folders: [],
});

const trimmedText = (value: unknown, limit = Number.POSITIVE_INFINITY): string =>
  shortened(storedText(value).replaceAll("\r\n", "\n"), limit);

const nameOf = (fallback: string, ...values: unknown[]): string =>
  oneLine(values.map((value) => trimmedText(value, NAME_LIMIT)).find(Boolean) ?? fallback);

const folderNameOf = (...values: unknown[]): string => nameOf("Default", ...values);

/** The page holds tags as a list, the file as one text. */
const detailOf = (value: unknown): string =>
  trimmedText(Array.isArray(value) ? value.map((part) => storedText(part)).join(", ") : value, DETAIL_LIMIT);

/** The same for the same item, so that a row without an id has the same one at every read. */
function generatedBookmarkId({ serial, name, group, source, url }: RawRecord): string {
  const content = [serial, name, group, source, url].map((value) => storedText(value)).join("|");
  return `bm_${createHash("sha1").update(content).digest("hex").slice(0, 16)}`;
}

const TEXTS = [...BOOKMARK_DETAILS, ...(Object.keys(WRITTEN_TEXTS) as (keyof WrittenTexts)[])];

/** Its id may still be another row's too. */
function normalizeBookmarkRecord(raw: RawRecord, now: Date, index: number): SerialBookmark {
  const id = storedText(raw.id).trim();
  const bookmark: SerialBookmark = {
    id: /^[\w.:-]+$/.test(id) && id.length <= ID_LIMIT ? id : `${generatedBookmarkId(raw)}_${index}`,
    name: nameOf("Untitled Serial", raw.name, raw.title),
    group: folderNameOf(raw.group, raw.category),
    serial: trimmedText(raw.serial),
    created_at: storedTime(raw.created_at, now),
    updated_at: storedTime(raw.updated_at, now),
  };
  for (const field of TEXTS) {
    if (bookmark[field] !== undefined) continue;
    const detail = detailOf(raw[field]);
    if (detail) bookmark[field] = detail;
  }
  if (isRecord(raw.decoded_identity)) bookmark.decoded_identity = raw.decoded_identity;
  return bookmark;
}

export function normalizeBookmarksPayload(payload: unknown, now: Date) {
  const bookmarks: SerialBookmark[] = [];
  const warnings: string[] = [];
  const giveId = createIdGiver();
  for (const [index, raw] of bookmarkRows(payload).entries()) {
    if (typeof raw !== "object" || raw === null) {
      warnings.push(`Skipped invalid bookmark record at index ${index}.`);
      continue;
    }
    const bookmark = normalizeBookmarkRecord(raw as RawRecord, now, index);
    if (!bookmark.serial) {
      warnings.push(`Skipped bookmark without serial at index ${index}.`);
      continue;
    }
    bookmark.id = giveId(bookmark.id);
    bookmarks.push(bookmark);
  }

  const named = (bookmarkFolders(payload) ?? []).filter((folder) => typeof folder === "string");
  const folders = new Set([
    ...named.map((folder) => folderNameOf(folder)),
    ...bookmarks.map(({ group }) => group),
  ]);
  const data: SerialBookmarksFile = { version: BOOKMARKS_VERSION, bookmarks, folders: [...folders] };
  return { data, warnings };
}

/** The rows of a list, whoever wrote it: a bare one, or a record that holds one. */
function bookmarkRows(payload: unknown): unknown[] {
  const { bookmarks, entries } = recordOf(payload);
  return [payload, bookmarks, entries].find(Array.isArray) ?? [];
}

function bookmarkFolders(payload: unknown): unknown[] | undefined {
  const { folders } = recordOf(payload);
  return Array.isArray(folders) ? folders : undefined;
}

/** Gives every id once: to the first who asks as it is, to the others with the next free number. */
function createIdGiver(): (id: string) => string {
  const taken = new Set<string>();
  const nextNumbers = new Map<string, number>();
  return (id) => {
    // An id that outgrew the limit would be replaced at the next read.
    const stem = id.slice(0, ID_LIMIT - "_1234567".length);
    let free = id;
    while (taken.has(free)) {
      const number = nextNumbers.get(stem) ?? 2;
      nextNumbers.set(stem, number + 1);
      free = `${stem}_${number}`;
    }
    taken.add(free);
    return free;
  };
}

/** No id has a blank in it. */
const folderKey = (folder: unknown): string => `folder ${folder}`;

const isListFile = fileWith({
  bookmarks: Array.isArray,
  entries: Array.isArray,
  folders: Array.isArray,
});

const store = profileStore<SerialBookmarksFile>(
  BOOKMARKS_FILENAME,
  {
    empty: emptyBookmarks,
    recognizes: (value) => Array.isArray(value) || isListFile(value),
    normalize: normalizeBookmarksPayload,
    emptyWarning: "Bookmarks file was empty; started a clean list.",
    malformedWarning: "Bookmarks file was malformed and was ignored: ",
  },
  {
    entriesOf: ({ bookmarks, folders }) => [
      ...bookmarks.map((bookmark) => [bookmark.id, bookmark] as const),
      ...folders.map((folder) => [folderKey(folder), ""] as const),
    ],
    merged(payload, { bookmarks, folders }, { isNews, isUntouched }) {
      const stored = new Map(bookmarks.map((bookmark) => [bookmark.id, bookmark]));
      const met = new Set<string>();
      return {
        bookmarks: [
          ...bookmarkRows(payload).flatMap((row) => {
            const id = storedText(recordOf(row).id);
            // Of several with one id, only the first is the stored one: the others get ids of their own.
            const isItself = !met.has(id) && isUntouched(id);
            met.add(id);
            return isItself ? (stored.get(id) ?? []) : [row];
          }),
          // New items go to the end.
          ...bookmarks.filter(({ id }) => isNews(id)),
        ],
        folders: [
          // Who knows only the items keeps all folders, also those that hold none.
          ...(bookmarkFolders(payload) ?? folders).filter(
            (folder) => !isUntouched(folderKey(folder)) || folders.some((name) => name === folder),
          ),
          ...folders.filter((folder) => isNews(folderKey(folder))),
        ],
      };
    },
  },
);
export const {
  filePath: bookmarksFilePath,
  read: readBookmarks,
  write: writeBookmarks,
  operations: bookmarksOperations,
} = store;
