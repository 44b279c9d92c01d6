import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { access, cp, mkdir, readFile, rename, rm, symlink, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { killProcessTree } from "../../app/desktop/system/kill_process_tree.ts";
import { listPackageFiles } from "../../app/features/updates/host/platform_release_updater/package_files.ts";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { BRIDGE_PORTS } from "../../app/shared/bridge.ts";
import { PLAYERS_NODE } from "../../build/package/executable.ts";
import { packPortable, packSingleFile } from "../../build/package/linux_archives.ts";
import { version } from "../../package.json";
import { startPracticeGame } from "../../practice/game.ts";
import { writePracticeSaves } from "../../practice/saves.ts";
import { startDownloadServer } from "../../practice/services/download_server.ts";
import { type Home, launch, newHome } from "../application.ts";
import { connectPage, pageOnceOpen } from "../connect_page.ts";
import { answerFileDialogs } from "../file_dialogs.ts";
import { gameSaveOf, putInCodec } from "../game_codec.ts";
import { browserWithPort } from "../install_package.ts";
import { changeVersion, NEXT, versionOf } from "../other_version.ts";
import { answered, openPage, pastWelcome, pressOnceFree, says } from "../page_steps.ts";
import { processesOf } from "../processes.ts";
import { temporaryFolder } from "../temporary_folder.ts";
import { until } from "../until.ts";
import { programsWithoutPython } from "../without_python.ts";
import { madePackage } from "./made_package.ts";

const [singleName, portableName] = packageNames(`v${NEXT}`, "linux") as [string, string];

const work = temporaryFolder();
const server = await startDownloadServer();
after(server.stop);
const portable = join(work, `ZORV-Portable-v${version}-linux-x64`);
const singleFile = join(work, "Brassfern.AppImage");
const programs = programsWithoutPython();

before(async () => {
  await cp(await madePackage(), portable, { recursive: true });
  await writeFile(join(portable, "resources/services.json"), JSON.stringify({ downloads: server.address }));
  await listPackageFiles(portable);
  const archive = join(work, "this.tar.gz");
  packPortable(portable, archive, 1);
  await packSingleFile(archive, singleFile);
});

async function nextPortable(): Promise<Buffer> {
  const next = join(work, portableName.replace(".tar.gz", ""));
  execFileSync("cp", ["-r", portable, next]);
  await changeVersion(next, NEXT);
  packPortable(next, join(work, portableName), 1);
  await rm(next, { recursive: true });
  return readFile(join(work, portableName));
}

interface Player {
  home: Home;
  env: Record<string, string>;
}

async function newPlayer(): Promise<Player> {
  const home = await newHome();
  // What an update has started is none of our own processes.
  after(async () => {
    for (const id of await processesOf(home)) killProcessTree(id);
  });
  return { home, env: { PATH: programs, ZORV_BROWSER: await browserWithPort(home.folder) } };
}

async function open({ home, env }: Player, executable: string): Promise<Page> {
  await launch(home, { executable, env }).said("Page ready");
  const page = await connectPage(home.profile);
  await pastWelcome(page);
  return page;
}

/** Keeps what installs an update waiting until the player's story goes on; gives what lets it go on. */
async function holdInstallation({ home, env }: Player): Promise<() => Promise<void>> {
  const held = join(home.folder, "held");
  const first = join(home.folder, "sync");
  execFileSync("mkfifo", [held]);
  await writeFile(first, `#!/bin/sh\ncat '${held}'\n`, { mode: 0o755 });
  env.PATH = `${home.folder}:${env.PATH}`;
  return async () => {
    await writeFile(held, "");
    await rm(first);
  };
}

async function installUpdate(page: Page): Promise<void> {
  await says(page, "#updatesTitle", "Desktop App Update Ready");
  await page.click("#updatesNextBtn");
  await page.click("#confirmDialog .primary");
}

/** The page of the version that was started after this one. */
async function pageAfter(page: Page, { home }: Player): Promise<Page> {
  await until("the version before has ended", () => !page.browser().connected);
  const next = await until("a version has started after the update", () => pageOnceOpen(home.profile));
  await pastWelcome(next);
  return next;
}

const versionIn = (page: Page) => page.evaluate(async () => (await zorv.getVersionInfo()).appVersion);

test("what works from source works in the package, without Node.js and Python on the machine", async () => {
  const player = await newPlayer();
  const { home, env } = player;
  const saves = await writePracticeSaves(join(home.folder, "Documents"));
  const { endpointFile } = home;
  // A package looks nowhere else.
  const game = await startPracticeGame({ ports: BRIDGE_PORTS, endpointFile, saves, party: ["Alice"] });
  after(() => game.stop());
  const { choose } = await answerFileDialogs(home);
  Object.assign(env, { PATH: `${home.folder}:${programs}`, ZORV_SAVE_ROOT: saves.root });
  const codec = putInCodec(join(portable, "resources/app/resources"));
  // As the publisher's editor would: it knows where our program lies.
  const question = { command: "encrypt", steamid: saves.account, yaml_content: "Zoë" };
  const inItsFolder = { cwd: dirname(codec), input: JSON.stringify(question) };
  const answer = execFileSync(join(portable, "Plovrin"), [basename(codec)], inItsFolder);
  assert.equal(JSON.parse(String(answer)).sav_data, gameSaveOf("Zoë", saves.account).toString("base64"));
  // What a player has set for other programs: Node.js by itself would end at it.
  env.NODE_OPTIONS = "--require=./not-there.js";
  const page = await open(player, join(portable, "zorv"));
  assert.equal((await page.evaluate(() => zorv.getVersionInfo())).runtimeVersion, PLAYERS_NODE);
  await says(page, "#liveSummary", "1 player");

  await openPage(page, "Saved Items & Community");
  await page.click("#saveImportOpenBtn");
  const save = join(home.folder, saves.account, "1.sav");
  await mkdir(dirname(save));
  await writeFile(save, gameSaveOf(await readFile(saves.text, "utf8"), saves.account));
  await choose(save);
  await page.click("#saveImportChooseBtn");
  await says(page, "#saveImportItems", "Bolted Weighty Thornwick");

  await openPage(page, "Tarv Editor");
  const editor = await (await page.waitForSelector("#editorFrame:not([hidden])"))?.contentFrame();
  await editor?.waitForSelector("button.primary");

  await openPage(page, "Missions & Replay");
  await page.click("[data-mission-view=practice]");
  await page.click("[data-mission]");
  await page.click("#missionSharedAck");
  await pressOnceFree(page, "#missionPracticeBtn");
  await says(page, "#missionSaveReplayOutput", "Reloading the character automatically…");

  const opened = join(home.folder, "opened");
  const opener = `#!/bin/sh\necho "$1" > '${opened}'\n`;
  await writeFile(join(home.folder, "xdg-open"), opener, { mode: 0o755 });
  await openPage(page, "Credits");
  await page.click("#licensesBtn");
  await answered(page, "The licenses are open in another window.");
  const licenses = await readFile((await readFile(opened, "utf8")).trim(), "utf8");
  const works = [...licenses.matchAll(/^=+\n(.+?)( [\d.]+)?\n=+$/gm)].map(([, name]) => name);
  const expected = ["Node.js", "Python", "PyYAML", "lit-html", "ws", "js-yaml", "qrcode", "@napi-rs/keyring"];
  const missing = expected.filter((work) => !works.includes(work));
  assert.deepEqual(missing, []);
  await page.close();
});

test("the portable folder updates itself, and leaves the player's own files and game data; a download with a changed byte is refused", async () => {
  await server.release(NEXT, { [portableName]: await nextPortable() });
  const player = await newPlayer();
  const goOn = await holdInstallation(player);
  const page = await open(player, join(portable, "zorv"));
  await openPage(page, "Updates & Backups");
  server.answers.set(portableName, "falsified");
  await page.click("#updateDownloadBtn:enabled");
  await answered(page, "Update exceeds the size declared in the feed.");
  server.answers.clear();
  await mkdir(join(work, ".zorv-update-never-installed"));
  const diary = join(portable, "diary.txt");
  const misplaced = join(portable, "resources/dist/diary.txt");
  for (const file of [diary, misplaced]) await writeFile(file, "");
  await page.click("#updatesNextBtn");
  await page.click("#updateDownloadBtn:enabled");
  await answered(page, `${misplaced} is not part of Brassfern`);
  await rm(misplaced);
  const tar = join(player.home.folder, "tar");
  const full = 'case $1 in -x*) echo "tar: a file: Cannot write: No space left on device" >&2; exit 2; esac';
  await writeFile(tar, `#!/bin/sh\n${full}\nexec '${programs}/tar' "$@"\n`, { mode: 0o755 });
  await page.click("#updatesNextBtn");
  await page.click("#updateDownloadBtn:enabled");
  await answered(page, "The disk is full. Make room on it, then try again.");
  await rm(tar);
  const places = "resources/app/resources/docs/data/places.json";
  await writeFile(join(portable, places), "his");
  await page.click("#updatesNextBtn");
  await page.click("#updateDownloadBtn:enabled");
  await installUpdate(page);

  await until("the application has ended for the update", () => !page.browser().connected);
  const impatient = await open(player, join(portable, "zorv"));
  await openPage(impatient, "Updates & Backups");
  await says(impatient, "#updatesTitle", "Update Available");
  await goOn();
  await says(impatient, "#startupUpdateText", "Brassfern was in use. Try again, and wait");
  await impatient.click("#startupUpdateDownloadBtn");
  await installUpdate(impatient);

  const next = await pageAfter(impatient, player);
  assert.equal(await versionIn(next), NEXT);
  await next.close();
  const [kept] = readdirSync(work).filter((name) => name.includes(".previous-"));
  assert.equal(await versionOf(join(work, kept ?? "")), version);
  await access(diary);
  assert.equal(await readFile(join(portable, places), "utf8"), "his");
  assert.ok(!readdirSync(work).some((name) => name.startsWith(".zorv-update-")), "nothing else is left");
});

test("of a single file that fails at once, the version before it comes back", async () => {
  await server.release(NEXT, { [singleName]: Buffer.from("#!/bin/sh\nexit 1\n") });
  const player = await newPlayer();
  // It is found under a name of the player's own, and by a link.
  const own = join(work, "My Brassfern");
  await rename(singleFile, own);
  await symlink(own, singleFile);
  // Otherwise it would offer to install itself.
  const receipt = join(player.home.folder, ".local/share/zorv/install.json");
  await mkdir(dirname(receipt), { recursive: true });
  await writeFile(receipt, JSON.stringify({ schema: 1, appPath: own, game: { state: "skipped" } }));
  const page = await open(player, singleFile);
  await openPage(page, "Updates & Backups");
  await page.click("#updateDownloadBtn:enabled");
  await installUpdate(page);

  const same = await pageAfter(page, player);
  assert.equal(await versionIn(same), version);
  await openPage(same, "Updates & Backups");
  await says(same, "#updatesTitle", "The last update failed.");
  await same.close();
  const kept = readdirSync(work).filter((name) => name.startsWith("My Brassfern"));
  assert.match(kept.join(), /^My Brassfern,My Brassfern\.failed-\d+$/);
});
