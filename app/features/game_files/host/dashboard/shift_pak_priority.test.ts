import assert from "node:assert/strict";
import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { competingDashboard, gameDataDigests } from "../../../../../build/game_data/files.ts";
import { endHostAfter } from "../../../../../test/ending_host.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { createPakPriority } from "./shift_pak_priority.ts";

const BUNDLE = resolve("app/resources/afk_shift");
const OURS = "pakchunk90-Windows_90_P.pak";
const PEER = "pakchunk91-Windows_91_P.pak";

const gameRoot = temporaryFolder();
const paks = join(gameRoot, "OakGame/Content/Paks");
const journal = join(gameRoot, "ZORV-backups/shift-session-priority");

type Files = Record<string, Uint8Array | string>;

function reset(
  files: Files = { [OURS]: readFileSync(join(BUNDLE, OURS)), [PEER]: competingDashboard },
): void {
  for (const folder of [paks, join(gameRoot, "ZORV-backups")])
    rmSync(folder, { recursive: true, force: true });
  mkdirSync(join(paks, "mods"), { recursive: true });
  for (const [name, contents] of Object.entries(files)) writeFileSync(join(paks, name), contents);
}

/** A desktop from its start to its end. */
function startDesktop(gameRunning: () => unknown = () => false) {
  const priority = createPakPriority(() => gameDataDigests.competingDashboardSha256);
  const options = { gameRunning, clientId: randomUUID().replaceAll("-", "") };
  return {
    check: async () => (await priority.reconcile(BUNDLE, gameRoot, options)).status,
    quit: async () => (await priority.release(gameRoot, options)).status,
  };
}

const isBack = () => readFileSync(join(paks, PEER)).equals(competingDashboard);

test("the other dashboard is away for as long as one of our desktops is there", async () => {
  reset();
  const [one, other] = [startDesktop(), startDesktop()];
  assert.equal(await one.check(), "prepared");
  assert.deepEqual(readdirSync(paks).sort(), ["mods", OURS]);
  assert.equal(await other.check(), "prepared");

  // The other tool installs it again.
  writeFileSync(join(paks, PEER), competingDashboard);
  assert.equal(await one.check(), "prepared");
  assert.ok(!existsSync(join(paks, PEER)));

  assert.equal(await one.quit(), "other-desktop");
  assert.ok(!existsSync(join(paks, PEER)));
  assert.equal(await other.quit(), "restored");
  assert.ok(isBack());
  assert.deepEqual(readdirSync(journal), []);
  assert.equal(await startDesktop().quit(), "clear");
});

test("nothing is moved that is not known, or while the game may run", async () => {
  const ours = readFileSync(join(BUNDLE, OURS));
  const cases: [files: Files, gameRunning: unknown, status: string][] = [
    [{}, false, "clear"],
    [{ [OURS]: ours, [PEER]: "a newer one" }, false, "unknown-pak"],
    [{ [OURS]: ours, [PEER]: competingDashboard }, true, "restart-required"],
    [{ [OURS]: ours, [PEER]: competingDashboard }, undefined, "restart-required"],
    [{ [PEER]: competingDashboard }, false, "install-required"],
    [{ [OURS]: "an older one", [PEER]: competingDashboard }, false, "install-required"],
    [{ [OURS]: ours, [PEER]: competingDashboard, "copy.PAK": ours }, false, "extra-dashboard"],
    [{ [OURS]: ours, [`mods/${OURS}`]: ours }, false, "extra-dashboard"],
  ];
  for (const [files, gameRunning, status] of cases) {
    reset(files);
    const before = readdirSync(paks, { recursive: true });
    const desktop = startDesktop(() => gameRunning);
    assert.equal(await desktop.check(), status);
    assert.deepEqual(readdirSync(paks, { recursive: true }), before, status);
    await desktop.quit();
  }
});

test("it comes back once the game is closed, and never in place of another file", async ({ mock }) => {
  // Another account has put it there: Linux lets it be moved, and gives it no second name.
  const { link } = fs;
  const { mock: calls } = mock.method(fs, "link", async (file: string, name: string) => {
    if (file.endsWith(PEER)) throw Object.assign(new Error("Not permitted"), { code: "EPERM" });
    await link(file, name);
  });
  syncBuiltinESMExports();
  reset();
  let isRunning = false;
  const desktop = startDesktop(() => isRunning);
  await desktop.check();
  isRunning = true;
  assert.equal(await desktop.quit(), "restore-pending");

  writeFileSync(join(paks, PEER), "a newer one");
  assert.equal(await startDesktop().quit(), "restore-pending");
  assert.equal(readFileSync(join(paks, PEER), "utf8"), "a newer one");
  rmSync(join(paks, PEER));
  assert.equal(await startDesktop().quit(), "restored");
  calls.restore();
  syncBuiltinESMExports();
  assert.ok(isBack());
});

test("where a disk has no second names for a file, the dashboard stays", async ({ mock }) => {
  reset();
  const { mock: calls } = mock.method(fs, "link", async () => {
    throw Object.assign(new Error("Not supported"), { code: "ENOTSUP" });
  });
  syncBuiltinESMExports();
  assert.equal(await startDesktop().check(), "unverified");
  calls.restore();
  syncBuiltinESMExports();
  assert.ok(isBack());
  // It is tried every ten seconds.
  assert.deepEqual(
    readdirSync(journal, { recursive: true }).filter((name) => !/lease$/.test(`${name}`)),
    [],
  );
});

test("whenever a desktop is killed, the next one brings the dashboard back", async () => {
  let steps = 0;
  for (let hasEnded = true; hasEnded; steps++) {
    reset();
    hasEnded = await endHostAfter(steps, async () => {
      const desktop = startDesktop();
      await desktop.check();
      await desktop.quit();
    });
    const next = startDesktop();
    await next.check();
    await next.quit();
    assert.ok(isBack(), `after ${steps} steps`);
  }
  assert.ok(steps > 10);
});
