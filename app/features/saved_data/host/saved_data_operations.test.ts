import assert from "node:assert/strict";
import { mkdirSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, test } from "node:test";
import type { FileDialog } from "../../../desktop/system/file_dialogs.ts";
import { catalogPlaces } from "../../data_catalogs/host/index.ts";
import type { UserDataBackup } from "../shared/saved_data.ts";
import { savedDataHandlers } from "./saved_data_operations.ts";

const context = { sender: { id: 1 } };
const userFiles = [
  { key: "serialBookmarks", label: "Serial Bookmarks", fileName: "serial_bookmarks.json" },
  { key: "travelFavorites", label: "Travel Favorites", fileName: "travel_favorites.json" },
  { key: "movementSettings", label: "Movement Presets", fileName: "movement_settings.json" },
];
const TIME = "2026-01-02T03:04:05.000Z";

let folder: string;
let profile: string;
let asked: FileDialog[];
let answer: string | undefined;
let refusal: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "saved-data-"));
  profile = join(folder, "profile");
  asked = [];
  answer = join(folder, "backup.json");
  refusal = "";
});
afterEach(() => rmSync(folder, { recursive: true }));

const operations = () =>
  savedDataHandlers(profile, "1.2.3", () => userFiles, catalogPlaces(profile, folder), {
    choosePath: async (dialog) => {
      asked.push(dialog);
      return answer;
    },
    documentsFolder: async () => "/documents",
    openFolder: async () => {
      if (refusal) throw new Error(refusal);
    },
  });

function putFile(name: string, text: string): void {
  mkdirSync(profile, { recursive: true });
  writeFileSync(join(profile, name), text);
  utimesSync(join(profile, name), new Date(TIME), new Date(TIME));
}

test("every file of the user is listed, there or not", async () => {
  const { getUserDataInfo } = operations();
  const bookmarks = { ...userFiles[0], path: join(profile, "serial_bookmarks.json") };
  const fresh = await getUserDataInfo(context);
  assert.deepEqual(
    fresh.files.map(({ exists }) => exists),
    [false, false, false],
  );
  assert.deepEqual(fresh.files[0], { ...bookmarks, exists: false, size: 0, modifiedAt: "" });
  putFile("serial_bookmarks.json", "Zoë");
  const { files } = await getUserDataInfo(context);
  assert.deepEqual(files[0], { ...bookmarks, exists: true, size: 4, modifiedAt: TIME });
});

test("a backup holds the files that are there, for the page and for the phone", async () => {
  putFile("serial_bookmarks.json", "Zoë");
  const { page, phone } = operations().exportUserDataBackup;
  assert.deepEqual(await page(context), {
    ok: true,
    path: answer,
    files: ["serial_bookmarks.json"],
    message: `Saved data backup exported to ${answer}`,
  });
  const [dialog] = asked;
  assert.match(dialog?.name ?? "", /^ZORV-Desktop-User-Data-Backup-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.json$/);
  assert.equal(dialog?.folder, "/documents");

  const text = readFileSync(join(folder, "backup.json"), "utf8");
  const backup = JSON.parse(text) as UserDataBackup;
  assert.equal(text, `${JSON.stringify(backup, null, 2)}\n`);
  const content = {
    version: 1,
    appVersion: "1.2.3",
    userDataPath: profile,
    files: {
      "serial_bookmarks.json": { label: "Serial Bookmarks", size: 4, modifiedAt: TIME, content: "Zoë" },
    },
  };
  assert.deepEqual(backup, { ...content, exportedAt: backup.exportedAt });

  const { ok, download } = await phone({ mobile: true, ...context });
  assert.deepEqual([ok, download?.mime, asked.length], [true, "application/json", 1]);
  const sent = JSON.parse(Buffer.from(download?.base64 ?? "", "base64").toString()) as UserDataBackup;
  assert.deepEqual(sent, { ...content, exportedAt: sent.exportedAt });
});

test("a backup says what it lacks; one that can't be written, or is not wanted, is none", async () => {
  mkdirSync(join(profile, "travel_favorites.json"), { recursive: true });
  writeFileSync(join(profile, "movement_settings.json"), Buffer.from('"Zoë"', "latin1"));
  const { page, phone } = operations().exportUserDataBackup;
  const lacking = "Not in it, because they could not be read: Travel Favorites.";
  const { files, message, isPartial } = await page(context);
  assert.ok(isPartial);
  assert.deepEqual(files, ["travel_favorites.json", "movement_settings.json"]);
  assert.equal(message, `Saved data backup exported to ${answer}. ${lacking}`);
  assert.equal((await phone(context)).message, lacking);
  // One letter in another encoding keeps nothing else out.
  assert.match(readFileSync(join(folder, "backup.json"), "utf8"), /"content": "\\"Zo\uFFFD\\""/);

  answer = profile;
  await assert.rejects(async () => page(context), /EISDIR/);
  answer = undefined;
  assert.deepEqual(await page(context), {
    ok: false,
    canceled: true,
    message: "Backup export cancelled.",
  });
});

test("the cache counts the catalogs that were downloaded", async () => {
  const { getDataCacheInfo } = operations();
  const cache = join(profile, "zorv_data");
  assert.deepEqual(await getDataCacheInfo(context), {
    ok: true,
    path: cache,
    fileCount: 0,
    bytes: 0,
    message: "Downloaded catalog cache is empty; bundled offline data remains available.",
  });
  putFile("bl4_qeb_codes.json", "12345");
  putFile("zorv_data/travel.json", "123");
  mkdirSync(join(cache, "older"));
  putFile("zorv_data/older/travel.json", "1");
  const { fileCount, bytes, message } = await getDataCacheInfo(context);
  assert.deepEqual([fileCount, bytes, message], [2, 8, "2 downloaded catalog cache file(s) found."]);
});

test("a folder that the system won't open is told with its path", async () => {
  const { openUserDataFolder, openDataCacheFolder } = operations();
  const opened = { ok: true, path: profile, message: "Opened saved data folder." };
  assert.deepEqual(await openUserDataFolder(context), opened);
  refusal = "No file manager.";
  assert.deepEqual(await openUserDataFolder(context), { ok: false, path: profile, message: refusal });
  const { ok, path, fileCount, message } = await openDataCacheFolder(context);
  assert.deepEqual([ok, path, fileCount, message], [false, join(profile, "zorv_data"), 0, refusal]);
});
