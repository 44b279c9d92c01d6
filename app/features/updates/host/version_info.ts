import { release } from "node:os";
import { join } from "node:path";
import type { RequestBridge } from "../../../host/bridge/bridge_requests.ts";
import type { GameSide } from "../../game_files/host/index.ts";
import type { InstalledSdkmod, VersionReport } from "../shared/version_info.ts";
import { normalizeManifestVersion, readReleaseManifest } from "./release_manifest.ts";

/** A busy game must not keep the player from reading the rest. */
const STATUS_WAIT_MS = 1500;

interface VersionSources {
  appVersion: string;
  packaged: boolean;
  /** The shipped release manifest. */
  manifest: string;
  /** Where the SDK manager's own makers tell how to install it. */
  sdkGuide: string;
  gameSide: GameSide;
  requestBridge: RequestBridge;
}

/** Only reads. What can't be found out is said in its own place, and never keeps the rest away. */
export const versionReport =
  ({ appVersion, packaged, manifest, sdkGuide, gameSide, requestBridge }: VersionSources) =>
  async (sdkModsPath: string): Promise<VersionReport> => {
    const [shipped, bundledSdkmod, bundledQuillarn, sdkTarget] = await Promise.all([
      readReleaseManifest(manifest),
      gameSide.bundledSdkmodInfo(),
      gameSide.bundledQuillarnInfo(),
      gameSide.resolveSdkTarget(sdkModsPath),
    ]);
    const packageVersion = normalizeManifestVersion(
      shipped.package_version,
      normalizeManifestVersion(shipped.app_version, appVersion),
    );
    const versionOf = (version: unknown) => normalizeManifestVersion(version, packageVersion);

    const { ok, path, gameRoot = "", message, running } = sdkTarget;
    const unverified = { status: "unverified" as const, message };
    const [installedSdkmod, shiftIntegration, stack, refusesSdkManager, runtime] = await Promise.all([
      ok
        ? gameSide
            .installedSdkmodInfo(join(path, "Plovrin.sdkmod"), bundledSdkmod.sha256)
            .then((file): InstalledSdkmod => ({ ...file, sdkModsPath: path }))
        : { ...unverified, available: false, matchesBundled: false, path: "", sha256: "" },
      ok ? gameSide.inspectPak(gameRoot) : { ...unverified, ok: false },
      ok ? gameSide.detectOak2Status(path) : undefined,
      ok && gameSide.refusesSdkManager(gameRoot),
      running ? sdkRuntime(requestBridge) : undefined,
    ]);
    const loadedSdk = await gameSide.loadedSdkState({
      target: sdkTarget,
      installed: installedSdkmod,
      runtime,
    });
    const oak2 = stack?.oak2 ?? null;

    return {
      ok: true,
      appVersion,
      runtimeVersion: process.versions.node,
      platform: process.platform,
      osRelease: release(),
      packageVersion,
      sdkmodVersion: versionOf(shipped.sdkmod_version),
      resourcesVersion: versionOf(shipped.resources_version),
      sdkRequired: normalizeManifestVersion(shipped.sdk_required, "oak2-mod-manager v0.3"),
      sdkRequiredUrl: normalizeManifestVersion(shipped.sdk_required_url, sdkGuide),
      oak2,
      oak2Present: oak2?.present ?? false,
      hasOak2: oak2?.ok ?? false,
      refusesSdkManager,
      requiredMods: stack?.requiredMods ?? null,
      packaged,
      localManifest: {
        ...shipped,
        package_version: packageVersion,
        app_version: normalizeManifestVersion(shipped.app_version, appVersion),
        sdkmod_version: versionOf(shipped.sdkmod_version),
        resources_version: versionOf(shipped.resources_version),
        desktop_version: normalizeManifestVersion(shipped.desktop_version, appVersion),
      },
      bundledSdkmod,
      bundledQuillarn,
      installedSdkmod,
      sdkTarget,
      loadedSdk,
      shiftIntegration,
      desktopPriority: gameSide.desktopPriority(),
    };
  };

async function sdkRuntime(requestBridge: RequestBridge): Promise<unknown> {
  const { ok, data } = await requestBridge({ path: "/status", timeoutMs: STATUS_WAIT_MS });
  return ok ? data.sdk_runtime : undefined;
}
