import assert from "node:assert/strict";
import { existsSync, readFileSync } from "node:fs";
import { appendFile, cp, mkdir, readFile, rename, rm, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { packageNames } from "../app/features/updates/host/platform_release_updater/release_feed.ts";
import { version } from "../package.json";
import { startPracticeGame } from "../practice/game.ts";
import { writeGameFolder } from "../practice/game_folder.ts";
import { startDownloadServer } from "../practice/services/download_server.ts";
import {
  donationPage,
  editorAuthorPage,
  homePage,
  sdkGuide,
  sdkProject,
  supportPage,
  toolsPage,
  twitchPage,
  youtubePage,
} from "../publisher.json";
import { type Home, newHome, startApplication } from "./application.ts";
import { answerFileDialogs } from "./file_dialogs.ts";
import { notOnWindows } from "./not_on_windows.ts";
import {
  answered,
  changeLayout,
  closeWelcome,
  openPage,
  says,
  saysNoMore,
  withoutNews,
} from "./page_steps.ts";
import { until } from "./until.ts";

const NEXT = "99.0.0";

const server = await startDownloadServer();
after(server.stop);
let home: Home;
let page: Page;
let games: [string, string];
let dialogs: Awaited<ReturnType<typeof answerFileDialogs>>;

before(async () => {
  await server.release(NEXT);
  home = await newHome();
  Object.assign(home.env, { ZORV_DOWNLOADS_URL: server.address });
  dialogs = await answerFileDialogs(home);
  const first = await writeGameFolder(home.folder);
  const second = join(home.folder, "Other", "Borderlands 4");
  await cp(first, second, { recursive: true });
  const record = { DisplayName: "Borderlands 4", InstallLocation: second };
  const records = join(home.folder, "EpicGamesLauncher/Saved/Manifests");
  await writeFile(join(records, "second.item"), JSON.stringify(record));
  games = [first, second];
  ({ page } = await startApplication(home));
  await withoutNews(page, "tour", "phone");
});

const modIn = (game: string) => join(game, "sdk_mods", "Plovrin.sdkmod");
const isClosed = (dialog: string) => page.waitForFunction((id) => !document.querySelector(id), {}, dialog);

/** Pastes its path, as Windows copies it. */
async function chooseGame(game: string, mod: string): Promise<string> {
  const folder = join(game, "sdk_mods");
  await page.$eval(
    "#sdkModsPath",
    (field, folder) => {
      (field as HTMLInputElement).value = `"${folder}"`;
      field.dispatchEvent(new Event("change", { bubbles: true }));
    },
    folder,
  );
  await says(page, "#gameSdkFacts", mod);
  return folder;
}

/** Each of its lines is in sight. */
const isReadWhole = (selector: string) =>
  page.waitForFunction(
    (selector) => {
      const text = document.querySelector(selector) as Element;
      const range = document.createRange();
      range.selectNodeContents(text);
      return [...range.getClientRects()].every(({ left, top, height }) =>
        text.contains(document.elementFromPoint(left + 2, top + height / 2)),
      );
    },
    {},
    selector,
  );

test("a newer version is told after the welcome, and of two games the player chooses one", async () => {
  await page.waitForFunction(
    () => (window as unknown as { state: Record<string, unknown> }).state.updatesCheckedAt,
  );
  assert.equal(await page.$("dialog[open]"), null);
  await closeWelcome(page);
  await page.waitForSelector("#startupUpdateModal[open]");
  await says(page, "#startupUpdateMessage", `${version} → ${NEXT}`);
  await page.click("#startupUpdateDismissBtn");
  await isClosed("#startupUpdateModal");
  await says(page, "#startupOak2Message", "Multiple Borderlands 4 installations found.");
  await page.click("#startupOak2Modal .primary");

  await says(page, "#updatesTitle", "Update Available");
  await says(page, "#desktopAppFacts", `Latest app ${NEXT}`);
  const choice = `[data-choose-game=${JSON.stringify(join(games[1], "sdk_mods"))}]`;
  await page.waitForSelector(choice, { visible: true });
  await says(page, "#oak2StatusSummary", "Choose the installation to check or update.");
  await page.click("#installSdkModBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "Choose the installation to check or update.");
  assert.deepEqual(
    games.map((game) => existsSync(modIn(game))),
    [false, false],
  );

  await page.click(choice);
  await says(page, "#gameSdkFacts", "missing");
  // Whoever has said no is asked again, and has nothing installed.
  await page.click("#installSdkModBtn");
  await page.click("#confirmDialog [type=button]");
  await isClosed("#confirmDialog");
  await page.click("#installSdkModBtn");
  await page.waitForSelector("#confirmDialog");
  assert.ok(!existsSync(modIn(games[1])));
  await page.click("#confirmDialog .primary");
  await says(page, "#gameSdkFacts", "installed/enabled");
  assert.deepEqual(
    games.map((game) => existsSync(modIn(game))),
    [false, true],
  );
});

test("the newest installer and the archive can be fetched by hand, and each link leads to its own page", {
  skip: notOnWindows.scripts,
}, async () => {
  const opened = join(home.folder, "opened");
  const opener = `#!/bin/sh\necho "$1" > '${opened}'\n`;
  await writeFile(join(home.folder, "xdg-open"), opener, { mode: 0o755 });
  const [installer = "", archive = ""] = packageNames(`v${NEXT}`, "linux") ?? [];
  for (const [button, name] of [
    ["#updatesNextBtn", installer],
    ["#manualZipBtn", archive],
    ["#downloadBtn", installer],
    ["#sdkRequiredLink", sdkGuide],
    ["#oak2RepoLink", sdkProject],
    ["#discordSupportBtn", supportPage],
    ["#streamlabsBtn", donationPage],
    ["#ternwickdaleSiteBtn", homePage],
    ["#qebToolsBtn", toolsPage],
    ["#twitchBtn", twitchPage],
    ["#youtubeBtn", youtubePage],
    ["#developmentSupportBtn", donationPage],
    ["#garvPoweredMark", homePage],
    ["#brevaneKofiBtn", editorAuthorPage],
    ["#savedDataOpenBtn", "/plovrin-tools"],
    ["#dataCacheOpenBtn", "/zorv_data"],
  ] as const) {
    // Two of them ask for the same, which is heard again once it is answered.
    await saysNoMore(page, "body", "Opening your browser...");
    // Most of them are in menus.
    await page.$eval(button, (button) => (button as HTMLElement).click());
    const isOpened = () => existsSync(opened) && readFileSync(opened, "utf8").trim().endsWith(name);
    await until(`${button} opens ${name}`, isOpened);
  }
});

test("whoever chooses another game during a slow check keeps it", async () => {
  let answer = () => {};
  const feed = new Promise<void>((resolve) => {
    answer = resolve;
  });
  server.answers.set("latest.json", feed);
  await page.click("#checkUpdatesBtn");
  const folder = await chooseGame(games[0], "missing");
  answer();
  await answered(page, `Desktop update available: ${version} -> ${NEXT}`);
  assert.ok((await page.$eval("#installedSdkPath", ({ textContent }) => textContent))?.includes(folder));
  server.answers.clear();
  // Started as it is, that game would not connect.
  const install = "#tab-updates .lacks-mod button";
  await page.waitForSelector(install, { visible: true });
  // Nor would one that lacks nothing but our mod.
  const aside = `${modIn(games[1])}.aside`;
  await rename(modIn(games[1]), aside);
  await chooseGame(games[1], "missing/enabled");
  assert.ok(await page.$eval(install, (button) => button.checkVisibility()));
  await rename(aside, modIn(games[1]));
  await chooseGame(games[1], "installed/enabled");
  await page.waitForSelector(install, { hidden: true });
});

test("a folder without the game takes nobody's place", async () => {
  const chosen = () => page.$eval("#sdkModsPath", (field) => (field as HTMLInputElement).value);
  const before = await chosen();
  await page.click("#updatesDetails > summary");
  await dialogs.choose(home.folder);
  await page.click("#browseSdkModsBtn");
  await answered(page, "Choose the Borderlands 4 game folder,");
  assert.equal(await chosen(), before);
  await dialogs.choose(join(games[0], "OakGame/Binaries/Win64"));
  await page.click("#browseSdkModsBtn");
  await answered(page, "Borderlands 4 folder found; sdk_mods will be created.");
  assert.equal(await chosen(), join(games[0], "sdk_mods"));
  const kept = async () => (await page.evaluate(() => zorv.loadTarvEditorPrefs())).data.sdkModsPath;
  await until("the folder is kept for the next start", async () => (await kept()) === (await chosen()));
  await chooseGame(join(home.folder, "On a disk that is away"), "not found");
  await page.click("#detectSdkModsBtn");
  await answered(page, "another installation will not be substituted.");
  await page.click("#updatesDetails > summary");
  await chooseGame(games[1], "installed/enabled");
});

test("a check that fails says why, and the next one has forgotten it", async () => {
  server.answers.set("latest.json", 503);
  await page.click("#checkUpdatesBtn");
  await answered(page, "ZORV update feed request failed (503).");
  assert.equal(await page.$eval("#updatesCheckedAt", ({ textContent }) => textContent), "");
  server.answers.clear();
  await server.release(version);
  await page.click("#checkUpdatesBtn");
  await says(page, "#updatesTitle", "Everything is up to date");
});

test("a dashboard that nobody knows is named as soon as it is found", async () => {
  const unknown = join(games[1], "OakGame/Content/Paks/pakchunk91-Windows_91_P.pak");
  await writeFile(unknown, "Another tool's");
  await says(page, "#updatesTitle", "SHiFT Integration Needs Attention");
  await says(page, "#updatesText", "Review the file before using SHiFT.");
  await rm(unknown);
});

test("whoever plays another game than the chosen one is told, and can choose that", {
  skip: notOnWindows.links,
}, async () => {
  const running = join(home.env.ZORV_PROCESSES, "4711");
  await mkdir(running);
  await writeFile(join(running, "cmdline"), `${games[0]}/OakGame/Binaries/Win64/Borderlands4.exe\0`);
  await symlink(games[0], join(running, "cwd"));
  await page.click("#checkUpdatesBtn");
  await says(page, "#updatesTitle", "Another game is running");
  await page.click("#updatesNextBtn");
  await says(page, "#updatesTitle", "SDK manager missing");
  await page.click("#updatesNextBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "Close the game before installing oak2-mod-manager.");

  await page.setViewport({ width: 900, height: 650 });
  await page.click("#installSdkModBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "Close the game before installing or updating the SDK mod.");
  await isReadWhole("#sdkInstallSummary");
  await page.setViewport(null);
  await rm(running, { recursive: true });
});

test("where a part of another SDK manager lies, the page leads to that one", async () => {
  const folder = await chooseGame(games[0], "missing");
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, "__main__.py"), "");
  await page.click("#recheckSdkStackBtn");
  await says(page, "#updatesTitle", "SDK manager is incomplete");
  await rm(folder, { recursive: true });
  await page.click("#recheckSdkStackBtn");
  await says(page, "#updatesTitle", "SDK manager missing");
});

test("a folder that is chosen while the last one is still looked at stays", async () => {
  const next = join(games[1], "sdk_mods");
  const field = await page.waitForSelector("input#sdkModsPath");
  const before = await field?.evaluate(({ value }) => value);
  assert.notEqual(before, next);
  // Pressed before it is answered, it is not heard; from then on, it is.
  await page.click("#recheckSdkStackBtn");
  await page.waitForFunction(
    () => !document.querySelector("#sdkInstallSummary")?.textContent?.includes("Re-checking"),
  );
  await field?.evaluate((field, next) => {
    document.querySelector("#updateOutput")?.replaceChildren();
    document.querySelector<HTMLElement>("#recheckSdkStackBtn")?.click();
    field.value = next;
    field.dispatchEvent(new Event("change"));
  }, next);
  await says(page, "#updateOutput", JSON.stringify(before));
  assert.equal(await field?.evaluate(({ value }) => value), next);
  await field?.evaluate((field, before = "") => {
    field.value = before;
    field.dispatchEvent(new Event("change"));
  }, before);
});

async function startAnew(): Promise<void> {
  await page.reload();
  await withoutNews(page, "tour", "phone");
  await closeWelcome(page);
}

test("what the game is said to lack is no longer said once it has connected", async () => {
  await chooseGame(games[0], "missing");
  await startAnew();
  await page.waitForSelector("#startupOak2Modal[open]");
  const game = await startPracticeGame({ endpointFile: home.endpointFile });
  await isClosed("#startupOak2Modal");
  await game.stop();
  await says(page, "#liveSummary", "Game not connected");
});

test("whoever installs from the notice at the start sees how it went", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await startAnew();
  await page.click("#startupOak2InstallBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "Restart Borderlands 4 so oak2 and ZORV load.");
  for (const text of ["#updateSummary", "#updatesText"]) await isReadWhole(text);
  await page.setViewport(null);
});

test("a mod that was taken away meanwhile is missed once the player comes back", async () => {
  const install = "#tab-updates .lacks-mod button";
  await page.waitForSelector(install, { hidden: true });
  const aside = `${modIn(games[0])}.aside`;
  const comeBack = () => page.evaluate(() => window.dispatchEvent(new Event("focus")));
  const manager = join(games[0], "OakGame/Binaries/Win64/Plugins/unrealsdk.toml");
  const settled = await readFile(manager, "utf8");
  await writeFile(manager, settled.replace("0.3", "0.2"));
  await rename(modIn(games[0]), aside);
  await startAnew();
  // What is said of the manager mends both: no other notice comes before it.
  await page.waitForSelector("#startupOak2Modal[open]");
  await writeFile(manager, settled);
  await comeBack();
  await isClosed("#startupOak2Modal");
  await openPage(page, "Updates & Backups");
  await page.waitForSelector(install, { visible: true });
  await rename(aside, modIn(games[0]));
  await comeBack();
  await page.waitForSelector(install, { hidden: true });
  // Switched off, it would not connect either. Without settings, it is on.
  const settings = join(games[0], "sdk_mods/settings/Plovrin.json");
  await writeFile(settings, '{ "enabled": false }');
  await comeBack();
  await page.waitForSelector(install, { visible: true });
  await rm(settings);
  await comeBack();
  await page.waitForSelector(install, { hidden: true });

  await rm(modIn(games[0]));
  await comeBack();
  await page.click(install);
  await page.click("#confirmDialog .primary");
  await page.waitForSelector(install, { hidden: true });
  assert.ok(existsSync(modIn(games[0])), "the line that says so installs it");
});

test("the classic layout installs a missing mod, too, while there is a newer version of the application", async () => {
  await server.release(NEXT);
  await rm(modIn(games[0]));
  await changeLayout(page);
  await page.$eval(".tab-bar [data-tab=updates]", (tab) => (tab as HTMLElement).click());
  await says(page, "#updatesTitle", "Update Available");
  await page.click(".updates-top .lacks-mod > button");
  await page.click("#confirmDialog .primary");
  await answered(page, "Plovrin.sdkmod and Quillarn installed/updated");
  assert.ok(existsSync(modIn(games[0])));
  await server.release(version);
  await changeLayout(page);
  await startAnew();
});

test("a game whose mod is older than the application is named before anything is sent to it", async () => {
  const game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", "Juniper"] });
  // While it loads, it does not tell.
  await says(page, "#liveSummary", "2 players");
  await openPage(page, "Item Validation");
  await page.type("#validatorBulkInput", "@Ugfs(8Fme!KbT`nT3U#PNEdl");
  await page.click('[data-field="validatorBulkInput"] .item-card-view-button');
  game.state.status = { diagnostics: { zorv_mod_version: "0.1.0" } };
  // A click with the mouse would close the card.
  await page.$eval("#statusBtn", (button) => (button as HTMLElement).click());
  const looks = () => game.requests.filter(({ path }) => path === "/status").length;
  const before = looks();
  await until("the page has looked at the game again", () => looks() > before + 1);
  assert.equal(await page.$("dialog[open]"), null, "whoever reads a card reads it to its end");
  await page.keyboard.press("Escape");
  await says(page, "#oldModMessage", `has mod 0.1.0, and this app needs ${version}`);
  await page.click("#oldModDismissBtn");
  await isClosed("#oldModModal");
  await page.click("#validatorClearBtn");
  await game.stop();
});

test("what is shared of a report is what the preview has shown, without names", async () => {
  // The game is closed by now.
  const log = home.env.ZORV_UNREALSDK_LOG;
  await writeFile(log, "Plovrin: juniper has no room left\n");
  await openPage(page, "Help & Report an Issue");
  await page.click("#reportDescription");
  await page.keyboard.type("It fails in /home/bob/Games with @Ugr$ZCm/&tH!t{K");
  await answered(page, "Report changed. Refresh preview before sharing.");
  await page.click("#reportPreviewBtn");
  await says(page, "#reportPreview", `App version: ${version}`);
  const shown = () => page.$eval("#reportPreview", ({ textContent }) => textContent ?? "");
  const preview = await shown();
  assert.match(preview, /Plovrin: \[redacted player\] has no room left/);
  assert.match(preview, /fails in \/home\/bob\/Games with \[redacted serial\]/);
  for (const _layout of ["classic", "workspace"]) await changeLayout(page);
  // The page has to find out anew which versions there are.
  await openPage(page, "Updates & Backups");
  await says(page, "#desktopAppFacts", version);
  await openPage(page, "Help & Report an Issue");
  await page.click("#reportPreviewBtn");
  await page.waitForFunction(
    (preview) => document.querySelector("#reportPreview")?.textContent === preview,
    {},
    preview,
  );
  await page.evaluate(() => {
    const copied: string[] = [];
    Object.assign(window, { copied });
    navigator.clipboard.writeText = async (text) => void copied.push(text);
  });
  await appendFile(log, "Plovrin: it fails again\n");
  // It goes out as he has read it.
  await page.click("#reportCopyBtn");
  await answered(page, "Report copied.");
  // Whoever asks for a new one and clicks on gets that.
  await page.evaluate(() => {
    for (const button of ["reportPreviewBtn", "reportCopyBtn"]) document.getElementById(button)?.click();
  });
  await answered(page, "Report copied.");
  await dialogs.choose(join(home.folder, "report.md"));
  await page.click("#reportSaveBtn");
  await answered(page, "Report saved.");
  assert.equal(readFileSync(join(home.folder, "report.md"), "utf8"), await shown());

  // What he has changed since is in it, and what he has left out is not.
  await page.select("#reportKind", "feature");
  await page.click("#reportIncludeDiagnostics");
  await page.click("#reportCopyBtn");
  await answered(page, "Report copied.");
  await page.click("#reportDiscordBtn");
  await answered(page, "Report copied. Paste it in Discord when you are ready to share it.");
  if (!notOnWindows.scripts)
    assert.equal(readFileSync(join(home.folder, "opened"), "utf8").trim(), supportPage);
  const [atOnce, renewed, copied = "", again] = await page.evaluate(
    () => (window as unknown as { copied: string[] }).copied,
  );
  assert.equal(atOnce, preview);
  assert.match(renewed ?? "", /it fails again/);
  assert.equal(again, copied);
  assert.match(copied, /^# Feature request\n.*fails in \/home\/bob/s);
  assert.ok(!copied.includes("App version"));
  const kept = await page.evaluate(() => JSON.stringify(localStorage));
  assert.ok(!kept.includes("fails in"), "what he has shared is no draft any longer");
});

test("the game's memory goes along with reports only where the player has ticked that", async () => {
  const stored = () => {
    const { enabled, includeDumps } = JSON.parse(
      readFileSync(join(home.profile, "failure_reporting.json"), "utf8"),
    );
    return { enabled, includeDumps };
  };
  await page.click(".fold:has(#failureReportingEnabled) > summary");
  await page.click("#failureReportingEnabled");
  await page.click("#failureReportingSaveBtn");
  await says(page, "#failureReportingStatus", "Automatic reporting is on.");
  assert.deepEqual(stored(), { enabled: true, includeDumps: false });
  await page.click("#failureReportingDumps");
  await page.click("#failureReportingSaveBtn");
  await until("the choice is kept", () => stored().includeDumps);
  // Until it is answered, the page shows what was saved in place of what is chosen next.
  await page.waitForSelector("#failureReportingSaveBtn:enabled");
  await page.click("#failureReportingEnabled");
  await page.click("#failureReportingSaveBtn");
  await says(page, "#failureReportingStatus", "Automatic reporting is off. Pending reports were removed.");
  assert.deepEqual(stored(), { enabled: false, includeDumps: false });
});
