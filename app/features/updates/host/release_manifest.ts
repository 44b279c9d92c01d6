/** What builds say of themselves. They may write a placeholder where they have nothing to say. */

import { readFile } from "node:fs/promises";
import { messageOf } from "../../../shared/errors.ts";
import { parseJsonText } from "../../../shared/json_text.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { isNewerPublicVersion } from "../../../shared/public_versions.ts";
import type { LocalReleaseManifest } from "../shared/release.ts";
import type { ReleaseDifference } from "../shared/update_operations.ts";

const PLACEHOLDERS = ["unknown", "unavailable", "pending", "dev"];

const CONTENT_HASHES = [
  ...(["external_exe_sha256", "sdkmod_sha256", "ui_layout_sha256"] as const),
  ...(["portable_zip_sha256", "legacy_tkinter_zip_sha256", "beta_zip_sha256"] as const),
];

function normalizeManifestValue(value: unknown): string {
  const text = String(value ?? "").trim();
  return PLACEHOLDERS.includes(text) ? "" : text;
}

export const normalizeManifestVersion = (value: unknown, fallback: unknown = ""): string =>
  normalizeManifestValue(value) || String(fallback ?? "").trim();

/** Whether the same version was built of other contents. What one of them does not tell does not count. */
const manifestMetadataChanged = (local: LocalReleaseManifest, remote: LocalReleaseManifest): boolean =>
  CONTENT_HASHES.some((name) => {
    const [here, there] = [normalizeManifestValue(local[name]), normalizeManifestValue(remote[name])];
    return here !== "" && there !== "" && here !== there;
  });

export async function readReleaseManifest(path: string): Promise<LocalReleaseManifest & { error?: string }> {
  try {
    return recordOf(parseJsonText(await readFile(path, "utf8")));
  } catch (error) {
    return { error: messageOf(error) };
  }
}

/** What the newest release has that the build here has not. */
export function compareReleases(
  local: LocalReleaseManifest,
  remote: LocalReleaseManifest,
  { appVersion, packageVersion }: { appVersion: string; packageVersion: string },
): ReleaseDifference {
  const localPackage = normalizeManifestVersion(local.package_version, packageVersion || appVersion);
  const remotePackage = normalizeManifestVersion(remote.package_version);
  const remoteDesktop = [remote.desktop_version, remote.app_version, remote.package_version]
    .map((version) => normalizeManifestVersion(version))
    .find(Boolean);
  const packageVersionChanged = isNewerPublicVersion(remotePackage, localPackage);
  const packageBuildChanged =
    remotePackage !== "" && remotePackage === localPackage && manifestMetadataChanged(local, remote);
  const packageUpdateAvailable = packageVersionChanged || packageBuildChanged;
  const desktopUpdateAvailable = isNewerPublicVersion(remoteDesktop, appVersion);
  return {
    packageVersionChanged,
    packageBuildChanged,
    packageUpdateAvailable,
    desktopUpdateAvailable,
    updateAvailable: packageUpdateAvailable || desktopUpdateAvailable,
  };
}
