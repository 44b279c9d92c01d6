import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { GameSide } from "../../game_files/host/index.ts";
import type { SdkTarget } from "../../game_files/shared/index.ts";
import { versionReport } from "./version_info.ts";

const manifest = join(temporaryFolder(), "latest.json");

function reportWith(target: Partial<SdkTarget>, runtime: unknown = undefined) {
  const heard: unknown[] = [];
  const gameSide = {
    resolveSdkTarget: async () => ({ path: "", message: "", running: false, ...target }),
    bundledSdkmodInfo: async () => ({ available: true, sha256: "ab" }),
    bundledQuillarnInfo: async () => ({}),
    installedSdkmodInfo: async (path: string) => ({ path, sha256: "ab", status: "current" }),
    inspectPak: async () => ({ ok: true }),
    detectOak2Status: async () => ({ ok: true, oak2: { ok: true, present: true } }),
    refusesSdkManager: async () => false,
    loadedSdkState: async ({ runtime }: { runtime: unknown }) => heard.push(runtime),
    desktopPriority: () => ({}),
  } as unknown as GameSide;
  const report = versionReport({
    appVersion: "1.2.3",
    packaged: true,
    manifest,
    sdkGuide: "https://guide.test/",
    gameSide,
    requestBridge: async () => ({ ok: runtime !== undefined, status: 200, data: { sdk_runtime: runtime } }),
  });
  return { report: () => report(""), heard };
}

test("what the build does not say of itself is the application's own version", async () => {
  const { report } = reportWith({ ok: false, message: "Choose your Borderlands 4 game folder." });
  const without = await report();
  assert.match(without.localManifest.error ?? "", /ENOENT/);
  assert.deepEqual([without.packageVersion, without.sdkmodVersion], ["1.2.3", "1.2.3"]);
  assert.equal(without.installedSdkmod.message, "Choose your Borderlands 4 game folder.");
  assert.deepEqual([without.shiftIntegration.status, without.oak2], ["unverified", null]);

  writeFileSync(
    manifest,
    '\uFEFF{"package_version": "1.3.0", "sdkmod_version": "dev", "resources_version": "1.2.9"}',
  );
  const { packageVersion, sdkmodVersion, resourcesVersion } = await report();
  assert.deepEqual([packageVersion, sdkmodVersion, resourcesVersion], ["1.3.0", "1.3.0", "1.2.9"]);
});

test("the game is asked only while it runs, and only a sound answer counts", async () => {
  const target = { ok: true, path: "/game/sdk_mods", gameRoot: "/game" };
  const cases: [running: boolean, runtime: unknown, heard: unknown][] = [
    [false, "identity", undefined],
    [true, "identity", "identity"],
    [true, undefined, undefined],
  ];
  for (const [running, runtime, expected] of cases) {
    const { report, heard } = reportWith({ ...target, running }, runtime);
    const { installedSdkmod, hasOak2 } = await report();
    assert.deepEqual([installedSdkmod.path, hasOak2], [join("/game/sdk_mods", "Plovrin.sdkmod"), true]);
    assert.deepEqual(heard, [expected]);
  }
});
