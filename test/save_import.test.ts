import assert from "node:assert/strict";
import { copyFile, readFile, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { formatBytes } from "../app/shared/format_bytes.ts";
import { writePracticeSaves } from "../practice/saves.ts";
import { type Home, newHome, startApplication } from "./application.ts";
import { answerFileDialogs } from "./file_dialogs.ts";
import { answered, openPage, pastWelcome, says } from "./page_steps.ts";
import { programsWithoutPython } from "./without_python.ts";

let home: Home;
let page: Page;
let dialogs: Awaited<ReturnType<typeof answerFileDialogs>>;
let saves: Awaited<ReturnType<typeof writePracticeSaves>>;
const inHome = (name: string) => join(home.folder, name);

before(async () => {
  home = await newHome();
  Object.assign(home.env, { PATH: programsWithoutPython() });
  saves = await writePracticeSaves(inHome("Documents"));
  dialogs = await answerFileDialogs(home);
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await openPage(page, "Saved Items & Community");
  await page.click("#saveImportOpenBtn");
});

async function choose(path: string): Promise<void> {
  await dialogs.choose(path);
  await page.click("#saveImportChooseBtn");
}

/** The codes of the saved items by their folder, as the file has them. */
async function savedCodes(folder: string): Promise<string[]> {
  const { bookmarks } = JSON.parse(await readFile(join(home.profile, "serial_bookmarks.json"), "utf8"));
  return bookmarks.flatMap(({ group, serial }: Record<string, string>) => (group === folder ? serial : []));
}

test("a character's backpack and gear become a folder, without the lost loot", async () => {
  await choose(saves.text);
  await answered(page, "Alice · Level 50: 13 backpack + 1 equipped items. Lost Loot excluded.");
  await says(page, "#saveImportItems", "Bolted Weighty Thornwick");
  assert.match(await dialogs.asked(), /=.*[\\/]Saved[\\/]SaveGames/);
  await page.click("#saveImportCommitBtn");
  await answered(page, "Imported 14 items into Alice - Level 50.");
  await says(page, "#bookmarkRows", "Bolted Weighty Thornwick");
  const codes = [...(await readFile(saves.text, "utf8")).matchAll(/serial: '(.+)'/g)].map(([, code]) => code);
  assert.deepEqual(await savedCodes("Alice - Level 50"), codes.slice(0, 14));

  // The next character can follow at once: here the same one again, for what is new of it.
  await choose(saves.text);
  await answered(page, "Alice · Level 50: 13 backpack + 1 equipped items.");
  await page.click("#saveImportCommitBtn");
  await answered(page, "Imported 0 items into Alice - Level 50 · 14 duplicates skipped.");
});

test("an encrypted save asks whose it is, where its place does not tell", async () => {
  await page.click(".saved-folders summary");
  await page.type("#bookmarkNewFolderPath", "Raid / Guns");
  await page.click("#bookmarkCreateFolderBtn");
  await answered(page, "Created folder: Raid / Guns.");
  await page.click("#saveImportOpenBtn");
  await choose(saves.bob);
  await answered(page, "Bob · Level 12: 3 backpack + 4 equipped items.");
  const folder = await page.$eval("#saveImportFolder", (field) => (field as HTMLInputElement).value);
  assert.equal(folder, "Bob - Level 12");
  await page.locator("#saveImportFolder").fill("Raid / Guns");
  await page.click("#saveImportCommitBtn");
  await answered(page, "That folder already exists.");
  await page.select("#saveImportMode", "existing");
  const existing = await page.$eval("#saveItemsExisting", (list) => (list as HTMLSelectElement).value);
  assert.equal(existing, "Raid / Guns");
  // It is there because of the folder in it.
  await page.select("#saveItemsExisting", "Raid");
  await page.click("#saveImportCommitBtn");
  await answered(page, "Imported 7 items into Raid.");

  await page.click("#saveImportOpenBtn");
  await copyFile(saves.bob, inHome("copy.sav"));
  await choose(inHome("copy.sav"));
  await answered(page, "Enter the Steam or Epic account ID used by this save.");
  await page.type("#saveImportAccount", "76561190000000002\n");
  await answered(page, "Could not decode this save. Check its account ID.");
  await page.locator("#saveImportAccount").fill(saves.account);
  await page.click("#saveImportPreviewBtn");
  await answered(page, "Bob · Level 12: 3 backpack + 4 equipped items.");
  // They go where the last ones went.
  await page.click("#saveImportSkipDuplicates");
  await page.click("#saveImportCommitBtn");
  await answered(page, "Imported 0 items into Raid · 7 duplicates skipped.");
  assert.equal((await savedCodes("Raid")).length, 7);
});

test("a backup has what was saved, and lies where the player wants it", async () => {
  await openPage(page, "Updates & Backups");
  await page.$eval("#savedDataRefreshBtn", (button) => (button as HTMLElement).click());
  const { size } = await stat(join(home.profile, "serial_bookmarks.json"));
  await says(page, "#savedDataOutput", `Serial Bookmarks: ${formatBytes(size)} | modified`);
  await dialogs.choose(inHome("backup.json"));
  await page.click("#savedDataBackupBtn");
  await answered(page, "Saved data backup exported to");
  const { files } = JSON.parse(await readFile(inHome("backup.json"), "utf8"));
  const saved = await readFile(join(home.profile, "serial_bookmarks.json"), "utf8");
  assert.equal(files["serial_bookmarks.json"].content, saved);
  await openPage(page, "Saved Items & Community");
});

test("a save that nobody here can read says so, and asks for nothing", async () => {
  await page.click("#saveImportOpenBtn");
  await writeFile(inHome("game.sav"), "as the game writes it");
  await choose(inHome("game.sav"));
  await answered(page, "This build can't open the game's encrypted saves. Saves as text (.yaml) work.");
  assert.equal(await page.$eval("#saveImportOwner", (form) => form.checkVisibility()), false);
  await choose("");
  await answered(page, "No file selected.");
});
