import assert from "node:assert/strict";
import { EventEmitter } from "node:events";
import { after, test } from "node:test";
import { startDownloadServer } from "../../../../practice/services/download_server.ts";
import type { ReleaseInfo } from "../shared/release.ts";
import type { UpdateState } from "../shared/update_state.ts";
import type { VersionReport } from "../shared/version_info.ts";
import { fetchRelease } from "./platform_release_updater/release_feed.ts";
import type { ReleaseUpdater, ReleaseUpdaterEvents } from "./platform_release_updater/release_updater.ts";
import { createSelfUpdate } from "./self_update.ts";

const CALL = { sender: { id: 1 } };
const server = await startDownloadServer(new Map());
after(server.stop);
await server.release("1.1.0");
const source = { downloads: server.address, downloadPage: "https://page.test/", platform: "win32" } as const;
const release = await fetchRelease(source);

/** An updater that does what the test tells it. */
class ToldUpdater extends EventEmitter<ReleaseUpdaterEvents> implements ReleaseUpdater {
  ready = false;
  busy = false;
  revision = 0;
  info: ReleaseInfo | undefined;
  checkForUpdates = async (): Promise<{ updateInfo: ReleaseInfo | undefined }> => {
    this.emit("checking-for-update");
    this.emit("update-available", release);
    this.info = release;
    return { updateInfo: release };
  };
  downloadUpdate = async (): Promise<string[]> => {
    this.emit("download-progress", { percent: 50, transferred: 1, total: 2 });
    this.ready = true;
    this.emit("update-downloaded", release);
    return ["/setup.exe"];
  };
  quitAndInstall = async () => {};
}

const versions = { appVersion: "1.0.0", packageVersion: "1.0.0", localManifest: {} } as VersionReport;

function start({
  packaged = true,
  gameRuns = false,
  hasUnsaved = false,
  localVersionInfo = async () => versions,
} = {}) {
  const updater = new ToldUpdater();
  const states: UpdateState[] = [];
  const update = createSelfUpdate({
    packaged,
    source,
    loadUpdater: () => updater,
    localVersionInfo,
    isBorderlandsRunning: async () => gameRuns,
    hasUnsaved: async () => hasUnsaved,
    changed: (state) => states.push(state),
  });
  update.configureAutoUpdater();
  return { ...update, updater, states };
}

test("an update is found, downloaded and installed, and each step is told", async () => {
  const { handlers, states, latestUpdateState } = start();
  const found = await handlers.checkUpdates(CALL);
  assert.deepEqual([found.ok, found.updateAvailable, found.updater.status], [true, true, "available"]);
  assert.equal(found.remote.package_version, "1.1.0");
  assert.equal((await handlers.installDownloadedUpdate(CALL)).ok, false);
  assert.equal((await handlers.downloadUpdate(CALL)).ok, true);
  assert.deepEqual(
    states.map(({ status }) => status),
    ["checking", "available", "progress", "downloaded"],
  );
  assert.equal(latestUpdateState().progress?.percent, 50);
  assert.deepEqual(await handlers.installDownloadedUpdate(CALL), {
    ok: true,
    message: "Restarting to install update.",
  });
});

test("a download's first and last parts are told, and few of the many between them", async () => {
  const { handlers, updater, states } = start();
  const total = 5000;
  updater.downloadUpdate = async () => {
    for (let transferred = 1; transferred <= total; transferred++) {
      updater.emit("download-progress", { percent: (transferred * 100) / total, transferred, total });
    }
    return [];
  };
  await handlers.downloadUpdate(CALL);
  const told = states.map(({ progress }) => progress?.transferred);
  assert.deepEqual([told[0], told.at(-1)], [1, total]);
  assert.ok(told.length < 100, `${told.length} were told`);
});

test("nothing is installed while the game runs, and a failed start of the installer can be repeated", async () => {
  const playing = start({ gameRuns: true });
  await playing.handlers.downloadUpdate(CALL);
  const refused = await playing.handlers.installDownloadedUpdate(CALL);
  assert.equal(refused.message, "Close Borderlands 4 before installing the desktop update.");

  const { handlers, updater, latestUpdateState } = start();
  await handlers.downloadUpdate(CALL);
  updater.quitAndInstall = () => Promise.reject(new Error("EBUSY"));
  const { message } = await handlers.installDownloadedUpdate(CALL);
  assert.equal(message, "Could not start the installer: EBUSY. Close any old ZORV Setup window and retry.");
  assert.deepEqual([latestUpdateState().status, latestUpdateState().error], ["downloaded", "EBUSY"]);

  updater.quitAndInstall = async () => {
    updater.ready = false;
    updater.emit("update-available", release);
    throw new Error("Gone");
  };
  assert.equal((await handlers.installDownloadedUpdate(CALL)).message, "Gone");
  assert.equal(latestUpdateState().status, "available");
});

test("a phone does not restart the computer's application over what is not saved there", async () => {
  const { handlers, updater } = start({ hasUnsaved: true });
  let installs = 0;
  updater.quitAndInstall = async () => void installs++;
  await handlers.downloadUpdate(CALL);
  assert.equal((await handlers.installDownloadedUpdate({ ...CALL, mobile: true })).ok, false);
  assert.equal(installs, 0);
  // The page has asked its user.
  assert.equal((await handlers.installDownloadedUpdate(CALL)).ok, true);
});

test("a failed check takes nothing away from a download, or from what it has brought", async () => {
  const { handlers, updater, latestUpdateState } = start();
  await handlers.checkUpdates(CALL);
  updater.checkForUpdates = async () => {
    updater.busy = true;
    updater.revision++;
    updater.emit("download-progress", { percent: 1, transferred: 1, total: 100 });
    throw new Error("No network");
  };
  assert.equal((await handlers.checkUpdates(CALL)).message, "No network");
  assert.equal(latestUpdateState().status, "progress");
  // Nor does a second click on the download.
  updater.downloadUpdate = () => Promise.reject(new Error("An update is already downloading."));
  assert.equal((await handlers.downloadUpdate(CALL)).ok, false);
  assert.equal(latestUpdateState().status, "progress");

  Object.assign(updater, { busy: false, ready: true });
  updater.emit("update-downloaded", release);
  updater.checkForUpdates = async () => {
    updater.emit("checking-for-update");
    const { ok, message } = await handlers.installDownloadedUpdate(CALL);
    throw new Error(ok ? "No network" : message);
  };
  await handlers.checkUpdates(CALL);
  assert.deepEqual([latestUpdateState().status, latestUpdateState().error], ["downloaded", "No network"]);
});

test("a report tells of the files as they are when it is asked for, and a check does with the latest one", async () => {
  const found: ((version: string) => void)[] = [];
  const localVersionInfo = () =>
    new Promise<VersionReport>((resolve) => {
      found.push((appVersion) => resolve({ ...versions, appVersion }));
    });
  const { handlers } = start({ localVersionInfo });
  const asked = [handlers.getVersionInfo(CALL), handlers.getVersionInfo(CALL), handlers.checkUpdates(CALL)];
  for (const [at, tell] of found.entries()) tell(["before", "after"][at] ?? "");
  const told = (await Promise.all(asked)).map(({ appVersion }) => appVersion);
  assert.deepEqual(told, ["before", "after", "after"]);
});

test("a run from source compares versions, and forgets a failure once the server answers again", async () => {
  const { handlers, latestUpdateState } = start({ packaged: false });
  assert.equal(latestUpdateState().status, "unavailable");
  server.answers.set("latest.json", 500);
  const failed = await handlers.checkUpdates(CALL);
  assert.deepEqual([failed.ok, failed.latestUrl], [false, "https://page.test/"]);
  assert.equal(latestUpdateState().status, "error");
  server.answers.clear();
  assert.equal((await handlers.checkUpdates(CALL)).desktopUpdateAvailable, true);
  assert.deepEqual([latestUpdateState().status, latestUpdateState().error], ["unavailable", ""]);
  assert.equal((await handlers.downloadUpdate(CALL)).ok, false);
});
