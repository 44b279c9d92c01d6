import assert from "node:assert/strict";
import { test } from "node:test";
import type { LocalReleaseManifest } from "../shared/release.ts";
import { compareReleases } from "./release_manifest.ts";

test("an update is what has a later version, or the same one with other contents", () => {
  const versions = { appVersion: "1.0.0", packageVersion: "1.0.0" };
  const cases: [local: LocalReleaseManifest, remote: LocalReleaseManifest, found: string][] = [
    [{}, { package_version: "1.0.0" }, ""],
    [{}, { package_version: "1.0.1" }, "package desktop"],
    [{ package_version: "0.9.0" }, { package_version: "1.0.0" }, "package"],
    [{ package_version: "dev" }, { package_version: "v1.0.0", desktop_version: "unknown" }, ""],
    [{ sdkmod_sha256: "aa" }, { package_version: "1.0.0", sdkmod_sha256: "bb" }, "build"],
    [{ sdkmod_sha256: "pending" }, { package_version: "1.0.0", sdkmod_sha256: "bb" }, ""],
    [
      { package_version: "2.0.0", sdkmod_sha256: "aa" },
      { package_version: "1.0.0", sdkmod_sha256: "bb" },
      "",
    ],
  ];
  for (const [local, remote, found] of cases) {
    const difference = compareReleases(local, remote, versions);
    const names = [
      difference.packageVersionChanged && "package",
      difference.packageBuildChanged && "build",
      difference.desktopUpdateAvailable && "desktop",
    ].filter(Boolean);
    assert.equal(names.join(" "), found, JSON.stringify([local, remote]));
    assert.equal(difference.updateAvailable, found !== "");
  }
});
