import assert from "node:assert/strict";
import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { findBrowser } from "../../app/desktop/system/find_browser.ts";
import { packPortable, packSingleFile } from "../../build/package/linux_archives.ts";
import { writeGameFolder } from "../../practice/game_folder.ts";
import { type Home, launch, newHome } from "../application.ts";
import { connectPage, pageOnceOpen } from "../connect_page.ts";
import { answerFileDialogs } from "../file_dialogs.ts";
import { notOnWindows } from "../not_on_windows.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { killAtOnce, processesOf } from "../processes.ts";
import { temporaryFolder } from "../temporary_folder.ts";
import { until } from "../until.ts";
import { madePackage } from "./made_package.ts";

/**
 * The set-up refuses root, as whom tests often run. The system need not know this user. Other tests that run meanwhile
 * have another one: a game that he plays holds up the set-up of each of his.
 */
const USER = process.getuid?.() === 0 ? 47_110 + (process.pid % 10_000) : undefined;

const skip = notOnWindows.onlyLinux;

let home: Home;
/** What a player downloads. */
let download: string;
/** The one of his games that he plays. */
let game: string;
let browser: string;
let choose: Awaited<ReturnType<typeof answerFileDialogs>>["choose"];
/** A library of the game's Windows, which lets nobody read it before the story writes into it. */
let library: string;

/** In a folder that every user may read. */
async function makeDownload(): Promise<void> {
  const folder = temporaryFolder();
  chmodSync(folder, 0o755);
  const archive = join(folder, "ZORV-Portable.tar.gz");
  packPortable(await madePackage(), archive, 1);
  download = join(folder, "ZORV-Installer.AppImage");
  await packSingleFile(archive, download);
  // Its sandbox may need what a container lacks. Stories take hold of its page by its port.
  browser = join(folder, "browser");
  const start = `exec '${findBrowser()}' --no-sandbox --remote-debugging-port=0 "$@"`;
  writeFileSync(browser, `#!/bin/sh\n${start}\n`, { mode: 0o755 });
}

async function makeGames(): Promise<void> {
  const steam = join(home.folder, ".steam/steam");
  game = await writeGameFolder(steam);
  await writeGameFolder(join(home.folder, ".local/share/Steam"));
  const prefix = join(steam, "steamapps/compatdata/1285190/pfx");
  writeFileSync(join(prefix, "user.reg"), "WINE REGISTRY Version 2\n");
  const libraries = join(prefix, "drive_c/windows/system32");
  mkdirSync(libraries, { recursive: true });
  writeFileSync(join(libraries, "msvcp140.dll"), "");
  library = join(libraries, "vcruntime140.dll");
  execFileSync("mkfifo", [library]);
}

before(async () => {
  if (skip) return;
  await makeDownload();
  home = await newHome();
  mkdirSync(home.profile);
  await makeGames();
  ({ choose } = await answerFileDialogs(home));
  if (USER) execFileSync("chown", ["-R", `${USER}:${USER}`, home.folder]);
});

// The set-up starts the application, which is none of our own processes.
after(async () => {
  if (skip) return;
  killAtOnce(await processesOf(home));
});

async function openSetup(executable: string, ...args: string[]) {
  // It speaks the language of the system.
  const env = { ZORV_BROWSER: browser, LC_ALL: "C" };
  const { said, ended } = launch(home, { executable, main: "", env, args, user: USER });
  await said("The set-up is ready.");
  const page = await connectPage(home.profile, "setup");
  await page.waitForSelector("#options:not([hidden])");
  return { page, ended };
}

const wantsGame = (page: Page) => page.$eval("#setupGame", (box) => (box as HTMLInputElement).checked);

const launcher = () => join(home.folder, ".local/bin/zorv");

/** All that the set-up has put into the home but its receipt, and when each file was last changed. */
function installedFiles(): [string, number][] {
  return readdirSync(join(home.folder, ".local"), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.endsWith("install.json"))
    .map(({ parentPath, name }) => join(parentPath, name))
    .sort()
    .map((file) => [file, statSync(file).mtimeMs]);
}

/** A program that only waits, under any name. */
const runAs = (program: string, name = program): ChildProcess =>
  spawn(program, ["infinity"], {
    argv0: name,
    ...(USER && { uid: USER, gid: USER }),
    env: { HOME: home.folder },
  });

/** As far as others can see it. */
function openEarlierVersion(): ChildProcess {
  const program = join(dirname(download), "Plovrin");
  copyFileSync("/bin/sleep", program);
  return runAs(program);
}

test("the downloaded file installs itself and makes the game ready; then the application opens", {
  skip,
}, async () => {
  const { page, ended } = await openSetup(download);
  assert.equal(await wantsGame(page), true);
  await page.click("#install");
  await says(page, "#status", "Choose the Borderlands 4 folder");
  await choose(join(game, "OakGame"));
  await page.click("#browse");
  await page.waitForFunction((game) => document.querySelector("select")?.value === game, {}, game);
  const place = join(home.folder, ".local/share/zorv");
  symlinkSync(home.folder, place);
  await page.click("#install");
  await says(page, "#status", "Setup will not replace a symbolic link");
  rmSync(place);
  // He plays meanwhile, and finishes it later.
  const playing = runAs("/bin/sleep", "/games/Borderlands4.exe");
  await page.click("#install");
  await says(page, "#heading", "Desktop installed.");
  playing.kill();
  await once(playing, "exit");
  await page.click("#finishGame");
  await says(page, "#status", "Installing the in-game components");
  // What has begun is brought to its end.
  await page.close({ runBeforeUnload: true });
  writeFileSync(library, "");
  await says(page, "#heading", "Installation complete.");
  await says(page, "#gameResult", "The in-game mod, Proton loader and game runtime are ready.");
  // From now on whoever reads it finds a file.
  rmSync(library);
  writeFileSync(library, "");

  const saves = "compatdata/1285190/pfx/drive_c/users/steamuser/Documents";
  assert.ok(readFileSync(launcher(), "utf8").includes(saves));

  const companion = join(game, "sdk_mods/VuzurEvoravevar.sdkmod");
  rmSync(companion);
  // The application reads it when it starts, and again before it looks after the game's files.
  const receipt = join(place, "install.json");
  const kept = `${receipt}.kept`;
  renameSync(receipt, kept);
  execFileSync("mkfifo", [receipt]);
  const letRead = () => writeFile(receipt, readFileSync(kept));
  const earlier = openEarlierVersion();
  await page.click("#launch");
  await says(page, "#status", "Another version of ZORV is still open.");
  earlier.kill();
  await once(earlier, "exit");
  await page.click("#launch");
  assert.equal((await ended).code, 0);
  await letRead();
  const window = await until("the application has a window", () => pageOnceOpen(home.profile));
  await pastWelcome(window);
  await openPage(window, "Updates & Backups");
  await says(window, "#installedSdkStatus", "SHiFT companion is missing");
  await letRead();
  await says(window, "#installedSdkStatus", "SHiFT PAK and companion match this app");
  renameSync(kept, receipt);
  // The set-up may have run once more, and opens what is open already.
  rmSync(companion);
  await launch(home, { executable: launcher(), main: "", user: USER }).ended;
  await until("the game has its files again", () => existsSync(companion));
  // What it leaves to the player is no longer said once he has seen to it and starts it again.
  const edited = join(game, "sdk_mods/Quillarn/LICENSE");
  writeFileSync(edited, "Mine");
  await launch(home, { executable: launcher(), main: "", user: USER }).ended;
  await says(window, "#linuxGameUpdateStatus", "Setup preserved your version of");
  rmSync(edited);
  await launch(home, { executable: launcher(), main: "", user: USER }).ended;
  await says(window, "#linuxGameUpdateStatus", "The installed game components match this desktop.");
  await window.close();
  await until("it has ended", async () => !(await processesOf(home)).length);
});

test("whoever has declined the game is offered it again, and what is in order stays as it is", {
  skip,
}, async () => {
  const first = await openSetup(launcher(), "--setup");
  await first.page.click("#setupGame");
  await first.page.click("#install");
  await says(first.page, "#gameResult", "You can run Setup again later to add game integration.");
  await first.page.close();
  await first.ended;

  const before = installedFiles();
  const second = await openSetup(launcher(), "--setup");
  assert.equal(await wantsGame(second.page), true);
  await second.page.click("#setupGame");
  await second.page.click("#install");
  await says(second.page, "#heading", "Installation complete.");
  await second.page.close();
  await second.ended;
  assert.deepEqual(installedFiles(), before);
});
