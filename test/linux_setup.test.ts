import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { copyFileSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { writeGameFolder } from "../practice/game_folder.ts";
import { type Home, launch, newHome } from "./application.ts";
import { connectPage } from "./connect_page.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { says } from "./page_steps.ts";
import { unpackDownload } from "./unpacked_download.ts";
import { until } from "./until.ts";

/** The set-up refuses root, as whom tests often run. The system need not know this user. */
const USER = process.getuid?.() === 0 ? 47_110 : undefined;

const skip = notOnWindows.onlyLinux;

let home: Home;
/** The file that was downloaded, and the copy of it that is installed. */
let image: string;
let installed: string;
let download: Awaited<ReturnType<typeof unpackDownload>>;

/** As the user who has downloaded it, and opens this file. */
function open(file: string, ...args: string[]) {
  if (USER) execFileSync("chown", ["-R", `${USER}:${USER}`, home.folder]);
  return launch(home, { ...download, env: { ...download.env, APPIMAGE: file }, args, user: USER });
}

async function openSetup(file: string, ...args: string[]) {
  const { said, ended } = open(file, ...args);
  await said("The set-up is ready.");
  const page = await connectPage(home.profile, "setup");
  await page.waitForSelector("#options:not([hidden])");
  return { page, ended };
}

const wantsGame = (page: Page) => page.$eval("#setupGame", (box) => (box as HTMLInputElement).checked);

/** All that the set-up puts into the home, and when it was last changed. */
function installedFiles(): Record<string, number> {
  const files = readdirSync(join(home.folder, ".local"), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && entry.name !== "install.json")
    .map(({ path, name }) => join(path, name));
  return Object.fromEntries(files.map((file) => [file, statSync(file).mtimeMs]));
}

before(async () => {
  if (skip) return;
  download = await unpackDownload();
  home = await newHome();
  image = join(home.folder, "ZORV-Installer.AppImage");
  // A small program will do: what it would unpack and start is there already.
  copyFileSync("/bin/sh", image);
  installed = join(home.folder, ".local/share/zorv/ZORV.AppImage");
  const steam = join(home.folder, ".steam/steam");
  await writeGameFolder(steam);
  const prefix = join(steam, "steamapps/compatdata/1285190/pfx");
  writeFileSync(join(prefix, "user.reg"), "WINE REGISTRY Version 2\n");
  const libraries = join(prefix, "drive_c/windows/system32");
  mkdirSync(libraries, { recursive: true });
  for (const name of ["vcruntime140.dll", "msvcp140.dll"]) writeFileSync(join(libraries, name), "");
});

test("a first start installs the application and the game's side, and the next one opens it", {
  skip,
}, async () => {
  const { page, ended } = await openSetup(image);
  assert.equal(await wantsGame(page), true);
  writeFileSync(join(home.folder, "wait"), "");
  await page.click("#install");
  await says(page, "#status", "Checking the bundled app");
  // What has begun is brought to its end.
  await page.close({ runBeforeUnload: true });
  rmSync(join(home.folder, "wait"));
  await says(page, "#heading", "Installation complete.");
  await says(page, "#gameResult", "The in-game mod, Proton loader and game runtime are ready.");
  assert.ok(readFileSync(installed).equals(readFileSync(image)));
  await page.click("#launch");
  assert.equal((await ended).code, 0);

  const application = open(installed);
  await application.said("Page ready");
  const window = await connectPage(home.profile);
  await until("the game's files are looked after", () =>
    window.evaluate(async () => (await zorv.getVersionInfo()).linuxGameUpdate?.status === "current"),
  );
  await window.close();
  assert.equal((await application.ended).code, 0);
});

test("a part that was declined stays declined, and what is in order stays as it is", { skip }, async () => {
  const first = await openSetup(installed, "--setup");
  await first.page.click("#setupGame");
  await first.page.click("#install");
  await says(first.page, "#gameResult", "You can run Setup again later to add game integration.");
  await first.page.close();
  await first.ended;

  const before = installedFiles();
  const second = await openSetup(installed, "--setup");
  assert.equal(await wantsGame(second.page), false);
  await second.page.click("#install");
  await says(second.page, "#heading", "Installation complete.");
  await second.page.close();
  await second.ended;
  const backups = (file: string) => file.includes("/backups/");
  const after = Object.entries(installedFiles()).filter(([file]) => !backups(file) || file in before);
  assert.deepEqual(Object.fromEntries(after), before);
});
