import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { startDownloadServer } from "../../../../../practice/services/download_server.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { type PackageInstaller, VerifiedUpdater } from "./release_updater.ts";

const server = await startDownloadServer(new Map());
after(server.stop);

/** An updater whose hand-over the test decides, and what it has said. */
async function start(handOver: () => Promise<void> = async () => {}, isWhole = async () => true) {
  await server.release("1.1.0");
  const installer: PackageInstaller = {
    system: "Windows",
    stage: async (path, release) => ({ path, release, isWhole, handOver }),
  };
  const said: string[] = [];
  const profile = temporaryFolder();
  const updater = new VerifiedUpdater(installer, {
    source: { downloads: server.address, downloadPage: "", platform: "win32" },
    appVersion: "1.0.0",
    profile,
    quit: () => void said.push("quit"),
  });
  for (const name of ["update-available", "update-not-available", "update-downloaded"] as const) {
    updater.on(name, () => void said.push(name));
  }
  return { updater, said, profile };
}

test("what is staged stays ready for as long as it is the newest", async () => {
  const { updater, said } = await start();
  await assert.rejects(updater.quitAndInstall(), { message: "Download and verify the update first." });
  await updater.checkForUpdates();
  await updater.downloadUpdate();
  await updater.checkForUpdates();
  await server.release("1.2.0");
  await updater.checkForUpdates();
  assert.deepEqual(said, ["update-available", "update-downloaded", "update-downloaded", "update-available"]);
  await assert.rejects(updater.quitAndInstall(), { message: "Download and verify the update first." });
});

test("of all that was downloaded, only the newest stays on the disk", async () => {
  const { updater, profile } = await start();
  const [first = ""] = await updater.downloadUpdate();
  const [second = ""] = await updater.downloadUpdate();
  assert.notEqual(first, second);
  assert.deepEqual(
    readdirSync(join(profile, "updates")).map((name) => second.includes(name)),
    [true],
  );
});

test("a check that a download has overtaken says nothing", async () => {
  const { updater, said } = await start();
  const checked = updater.checkForUpdates();
  const downloaded = updater.downloadUpdate();
  await assert.rejects(updater.downloadUpdate(), { message: "An update is already downloading." });
  await Promise.all([checked, downloaded]);
  assert.deepEqual(said, ["update-downloaded"]);
});

test("however often it is asked for, one installation begins; one that fails can be asked for again", async () => {
  const attempts: (() => Promise<void>)[] = [
    () => Promise.reject(new Error("No helper")),
    async () => {},
    () => assert.fail("a second one has begun"),
  ];
  const { updater, said } = await start(() => (attempts.shift() as () => Promise<void>)());
  await updater.downloadUpdate();
  await assert.rejects(updater.quitAndInstall(), { message: "No helper" });
  await Promise.all([updater.quitAndInstall(), updater.quitAndInstall()]);
  await updater.quitAndInstall();
  assert.deepEqual(said, ["update-downloaded", "quit"]);
  const starting = { message: "Windows update installation is already starting." };
  await assert.rejects(updater.downloadUpdate(), starting);
});

test("an update that a virus scanner has taken is offered again, and the application stays open", async () => {
  const { updater, said } = await start(
    () => assert.fail("nothing is there to install"),
    async () => false,
  );
  await updater.downloadUpdate();
  await assert.rejects(updater.quitAndInstall(), { message: /Download it again\.$/ });
  assert.equal(updater.ready, false);
  await updater.downloadUpdate();
  assert.deepEqual(said, ["update-downloaded", "update-available", "update-downloaded"]);
});
