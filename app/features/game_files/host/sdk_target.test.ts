import assert from "node:assert/strict";
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { loadedSdkState, selectSdkTarget } from "./sdk_target.ts";

const root = temporaryFolder();
const game = (name: string): string => {
  mkdirSync(join(root, name, "OakGame"), { recursive: true });
  return join(root, name, "sdk_mods");
};
const [one, two, gone] = [game("one"), game("two"), game("gone")];
// Steam has moved it elsewhere, and has left our own files.
mkdirSync(join(root, "gone/OakGame/Binaries/Win64/Plugins"), { recursive: true });
// What runs may have the longer one of its two names.
const long = game("long");
mkdirSync(join(root, "long/OakGame/Binaries/Win64"), { recursive: true });
writeFileSync(join(root, "long/OakGame/Binaries/Win64/Borderlands4-Win64-Shipping.exe"), "");
type Choices = Parameters<typeof selectSdkTarget>[0];
const nothing: Choices = {
  explicit: "",
  running: [],
  remembered: "",
  candidates: () => [],
  platform: process.platform,
};

test("one installation is chosen, or none: never another one than was meant", async () => {
  const cases: [choices: Partial<Choices>, path: string, other: unknown][] = [
    [{ candidates: () => [gone, one] }, one, false],
    [{ candidates: () => [one, two] }, "", /^Multiple/],
    [{ candidates: () => [gone] }, "", /^Choose your/],
    [{ running: [one], remembered: two }, one, false],
    [{ running: [long] }, long, false],
    [{ running: [one], explicit: two }, two, true],
    [{ running: [one, two], remembered: two }, two, true],
    [{ running: [one, two], candidates: () => [one] }, "", /^Choose your/],
    [{ remembered: gone, candidates: () => [one] }, gone, /^The selected game installation is unavailable/],
    // Neither the game's own folder nor another one in it is for mods.
    [{ explicit: join(root, "one") }, join(root, "one"), /unavailable/],
    [{ explicit: join(root, "one", "OakGame") }, join(root, "one", "OakGame"), /unavailable/],
    [{ remembered: two, candidates: () => assert.fail("A folder is known") }, two, false],
  ];
  for (const [choices, path, other] of cases) {
    const target = await selectSdkTarget({ ...nothing, ...choices });
    assert.equal(target.path, path);
    assert.equal(target.ok, typeof other === "boolean");
    if (other instanceof RegExp) assert.match(target.message, other);
    else assert.equal(target.runningMismatch, other);
  }
});

test("a link to a game is that game", { skip: notOnWindows.links }, async () => {
  symlinkSync(join(root, "one"), join(root, "link"));
  const link = join(root, "link", "sdk_mods");
  const target = await selectSdkTarget({ ...nothing, candidates: () => [link, one] });
  assert.equal(target.path, one);
  const inOtherCase = await selectSdkTarget({ ...nothing, explicit: join(root, "link", "SDK_Mods") });
  assert.equal(inOtherCase.path, one, "installed elsewhere, the game would not load it");
});

test("a folder of mods that is a link is in the game where the link is", {
  skip: notOnWindows.links,
}, async () => {
  const linked = game("linked");
  mkdirSync(join(root, "elsewhere"));
  symlinkSync(join(root, "elsewhere"), linked);
  const target = await selectSdkTarget({ ...nothing, explicit: linked });
  assert.deepEqual([target.ok, target.path], [true, linked]);
});

test("the running game tells whether it has loaded what is installed", {
  skip: notOnWindows.links,
}, async () => {
  const installed = { path: join(one, "Plovrin.sdkmod"), sha256: "ab" };
  mkdirSync(one);
  writeFileSync(installed.path, "");
  const prefix = join(root, "pfx");
  mkdirSync(join(prefix, "dosdevices"), { recursive: true });
  symlinkSync(join(root, "one"), join(prefix, "dosdevices", "g:"));
  const target = { ok: true, path: one, gameRoot: join(root, "one"), message: "" };
  const process = { gameRoot: "", protonPrefix: prefix, protonGameRoot: target.gameRoot };
  const question = { isRunning: true, installed, target, platform: "linux", processes: [process] } as const;
  const here = { sdkmod_path: "G:\\sdk_mods\\Plovrin.sdkmod", sha256: "ab", version: "1.0" };

  const cases: [Partial<Parameters<typeof loadedSdkState>[0]>, status: string][] = [
    [{ isRunning: false }, "not_running"],
    [{ runtime: here }, "current"],
    [{ runtime: { ...here, sha256: "cd" } }, "restart_required"],
    [{ runtime: { ...here, sdkmod_path: installed.path } }, "current"],
    [{ runtime: { ...here, sdkmod_path: "/" } }, "wrong_installation"],
    [{ runtime: { version: "0.9" } }, "unverified"],
    [{ runtime: here, target: { ...target, runningMismatch: true } }, "wrong_installation"],
    [{ runtime: here, processes: [] }, "unverified"],
    [{ runtime: here, processes: [process, { ...process, protonPrefix: root }] }, "unverified"],
    [{ runtime: here, installed: { path: "", sha256: "" } }, "unverified"],
    [{ runtime: here, platform: "win32" }, "wrong_installation"],
    [
      { runtime: here, platform: "win32", installed: { path: "g:/SDK_MODS/plovrin.sdkmod", sha256: "ab" } },
      "current",
    ],
  ];
  for (const [changes, status] of cases) {
    const state = await loadedSdkState({ runtime: undefined, ...question, ...changes });
    assert.equal(state.status, status, JSON.stringify(changes));
  }
});
