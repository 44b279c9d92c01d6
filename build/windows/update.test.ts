import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { cp, mkdir, readFile, rename, rm, rmdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { listPackageFiles } from "../../app/features/updates/host/platform_release_updater/package_files.ts";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { shippedFolder } from "../../app/host/launch/product_identity.ts";
import { version } from "../../package.json";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { startDownloadServer } from "../../practice/services/download_server.ts";
import { type Home, homeIn, launch } from "../../test/application.ts";
import { connectPage, pageOnceOpen } from "../../test/connect_page.ts";
import { FAILING, NEXT } from "../../test/other_version.ts";
import { openPage, pastWelcome, says } from "../../test/page_steps.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { until } from "../../test/until.ts";
import { programsWithoutPython } from "../../test/without_python.ts";
import { ITEMS, SIZES, writeSmallPackage } from "./small_package.ts";

/** Made on Linux: a folder with this version, and installers of later ones. */
const made = process.env.WINDOWS_PACKAGES ?? "";

const installerOf = (version: string) => (packageNames(`v${version}`, "win32") as [string, string])[0];
const versionIn = (page: Page) => page.evaluate(async () => (await zorv.getVersionInfo()).appVersion);

/** Whether an update is still being installed, or the version that it has started still being watched. */
const isBeingInstalled = (profile: string): boolean =>
  readdirSync(profile)
    .filter((name) => name.startsWith("update-handoff-"))
    .map((name) => Number(readFileSync(join(profile, name, "helper-pid.txt"), "utf8")))
    .some(isRunning);

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0);
  } catch {
    return false;
  }
}

/** Gives the page of the version that starts then. */
async function update(page: Page, { profile }: Home): Promise<Page> {
  assert.equal((await page.evaluate(() => zorv.checkUpdates(""))).updateAvailable, true);
  const { ok, message } = await page.evaluate(() => zorv.downloadUpdate());
  assert.ok(ok, message);
  // Its end may come before the answer.
  const ended = () => ({ ok: true, message: "" });
  const answer = await page.evaluate(() => zorv.installDownloadedUpdate()).catch(ended);
  assert.ok(answer.ok, answer.message);
  await until("the application has ended for the update", () => !page.browser().connected);
  let next = await pageOnceOpen(profile);
  // A busy machine takes minutes to unpack all that is in it.
  while (!next && isBeingInstalled(profile)) {
    await delay(100);
    next = await pageOnceOpen(profile);
  }
  return next ?? until("a version has started after the update", () => pageOnceOpen(profile));
}

test("the real package updates itself with the real installer, refuses a changed one, takes a version back that fails at once, and needs nothing else", async () => {
  const server = await startDownloadServer();
  after(server.stop);
  const release = async (version: string) =>
    server.release(version, { [installerOf(version)]: await readFile(join(made, installerOf(version))) });
  await release(FAILING);

  const home = homeIn(join(temporaryFolder(), "Zoë Müller"));
  await mkdir(home.folder);
  const place = join(home.folder, "Brassfern & Söhne");
  await cp(join(made, "this"), place, { recursive: true });
  await writeFile(join(place, "resources/services.json"), JSON.stringify({ downloads: server.address }));
  await listPackageFiles(place);
  await writeFile(join(place, ITEMS), "his");

  const env = { PATH: programsWithoutPython() };
  const first = launch(home, { executable: join(place, "Plovrin.exe"), env });
  await first.said("Page ready");
  const page = await connectPage(home.profile);
  server.answers.set(installerOf(FAILING), "falsified");
  assert.equal((await page.evaluate(() => zorv.downloadUpdate())).ok, false);
  server.answers.clear();

  const same = await update(page, home);
  assert.equal((await first.ended).code, 0);
  assert.equal(await versionIn(same), version);
  const failure = "The new version failed at once and was taken back.";
  await until("the version that came back says why", async () => {
    const { updateState } = await same.evaluate(() => zorv.getVersionInfo());
    return updateState.failedInstall === failure;
  });
  assert.deepEqual(
    readdirSync(place).sort(),
    ["Plovrin.exe", "resources"],
    "nothing is left of the failed one",
  );

  await release(NEXT);
  const next = await update(same, home);
  assert.equal(await versionIn(next), NEXT);
  assert.equal(readFileSync(join(place, ITEMS), "utf8"), "his");
  const kept = ["Plovrin.exe", "Plovrin.exe.old", "resources", "resources.old"];
  assert.deepEqual(readdirSync(place).sort(), kept, "the one before it lies beside it");
  await pastWelcome(next);
  await openPage(next, "Serial Converter");
  await next.locator("#serialToolsInput").fill(codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|"));
  await says(next, '[data-field="serialToolsSerialized"]', "Bolted Weighty Thornwick");
  await next.close();
  const moved = `${place}, free again`;
  await until("the new version has ended", () =>
    rename(place, moved).then(
      () => true,
      () => false,
    ),
  );

  // The last one that is unpacked.
  await rm(join(moved, "resources/publisher.json"));
  const start = { executable: join(moved, "Plovrin.exe"), env };
  const { errors } = await launch(home, start).ended;
  assert.match(errors, /Some of its files are missing\. Install it again/);
  const full = `throw Object.assign(new Error("No room in " + process.execPath), { code: "ENOSPC" })`;
  await writeFile(join(moved, "resources/dist/main.js"), full);
  assert.match((await launch(home, start).ended).errors, /: No room in /, "a full disk takes no file away");
});

/** Runs it as an update does, and gives its exit code. */
async function runInstaller(name: string, place: string, env = {}, back = ""): Promise<number> {
  const installer = spawn(join(made, name), [`${back}/S /D=${place}`], {
    env: { ...process.env, ...env },
    windowsVerbatimArguments: true,
    stdio: "ignore",
  });
  const [code] = await once(installer, "exit");
  return code;
}

const SMALL = "cut_off.exe";

/** Says whether the installer has ended before it was done. */
async function runSmallInstaller(place: string, cutOffBefore?: number, back?: string): Promise<boolean> {
  const code = await runInstaller(SMALL, place, { CUT_OFF_BEFORE: `${cutOffBefore ?? ""}` }, back);
  assert.ok([0, 99].includes(code), `The installer has ended with ${code}`);
  return code !== 0;
}

/** What an executable would find that is started there. */
function startsNow(place: string): string {
  const executable = join(place, "Plovrin.exe");
  assert.match(readFileSync(executable, "utf8"), /^(old|new)$/);
  return readFileSync(join(shippedFolder(executable) ?? "", "dist/main.js"), "utf8");
}

test("wherever an installer is cut off, a version starts, and the next update goes through with the player's game data", async () => {
  const folder = temporaryFolder();
  const old = join(folder, "old");
  await writeSmallPackage(old, "old");
  await writeFile(join(old, ITEMS), "his");

  /** Gives the folder in which nothing was cut off. */
  async function cutOffEverywhere(installed: string, name: string, back?: string): Promise<string> {
    for (let step = 1; ; step++) {
      const place = join(folder, `${name} ${step}`);
      await cp(installed, place, { recursive: true });
      const wasCutOff = await runSmallInstaller(place, step, back);
      assert.match(startsNow(place), /^(old|new)$/, `${name}, cut off before step ${step}`);
      if (!wasCutOff) return place;
      await runSmallInstaller(place);
      assert.equal(startsNow(place), "new");
      assert.equal(readFileSync(join(place, ITEMS), "utf8"), "his");
      assert.equal(readFileSync(join(place, SIZES), "utf8"), "new");
    }
  }

  const updated = await cutOffEverywhere(old, "forth");
  assert.equal(startsNow(updated), "new");
  assert.equal(startsNow(await cutOffEverywhere(updated, "back", "/BACK ")), "old");
});

test("whatever has become of a version, the next installer makes it whole", async () => {
  const place = join(temporaryFolder(), "Brassfern");
  await writeSmallPackage(place, "old");
  const program = join(place, "Plovrin.exe");

  // It can't be written, as on a full disk.
  await mkdir(`${program}.new`);
  assert.equal(await runInstaller(SMALL, place), 2);
  assert.equal(startsNow(place), "old");
  await rmdir(`${program}.new`);
  assert.ok(!existsSync(join(place, "resources.part")), "what is left of it does not fill the disk");

  await writeFile(`${program}.new`, "of the next one");
  assert.equal(await runInstaller(SMALL, place, { BY_HAND: "1" }, "/BACK "), 2);
  assert.ok(
    existsSync(`${program}.new`),
    "closing the window of one that has failed does not disturb the next one",
  );

  await runSmallInstaller(place);
  // As virus scanners do.
  await rm(program);
  await runSmallInstaller(place, undefined, "/BACK ");
  assert.equal(startsNow(place), "old");
  await rm(program);
  await runSmallInstaller(place);
  assert.equal(startsNow(place), "new");

  const uninstaller = join(place, "Uninstall.exe");
  await rm(uninstaller);
  await runSmallInstaller(place);
  assert.ok(!existsSync(uninstaller), "an update takes it for an unpacked archive");
  await runInstaller(SMALL, place, { BY_HAND: "1" });
  assert.ok(existsSync(uninstaller), "whoever installs it himself can remove it as well");
});

test("of two installers that are started together, both install all files", async () => {
  const place = join(temporaryFolder(), "Brassfern");
  const installer = installerOf(NEXT);
  const first = runInstaller(installer, place);
  await until("the first one is in the middle of it", () => existsSync(join(place, "Plovrin.exe.new")));
  assert.deepEqual(await Promise.all([first, runInstaller(installer, place)]), [0, 0]);
  const filesIn = (folder: string) => readdirSync(join(folder, "resources"), { recursive: true }).sort();
  assert.deepEqual(filesIn(place), filesIn(join(made, "next")));
});
