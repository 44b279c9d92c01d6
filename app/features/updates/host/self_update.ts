/** The application's own update: the one record of how far it is, and what page and phone may ask for. */

import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { ReleaseInfo } from "../shared/release.ts";
import { type CheckUpdatesResult, updateOperations } from "../shared/update_operations.ts";
import type { UpdateState } from "../shared/update_state.ts";
import type { VersionReport } from "../shared/version_info.ts";
import {
  asManifest,
  fetchRelease,
  type ReleaseSource,
  updateFeedUrl,
} from "./platform_release_updater/release_feed.ts";
import type { ReleaseUpdater } from "./platform_release_updater/release_updater.ts";
import { compareReleases } from "./release_manifest.ts";
import { autoUpdaterGate, packagedLoadFailure } from "./updater_availability.ts";

/** A download brings hundreds of parts a second; the page has to draw each state that it is told. */
const BETWEEN_PROGRESS_MS = 250;

const UNSAVED =
  "Not restarted: on the computer, something is not saved yet or still being sent. Finish that there first.";

interface SelfUpdateOptions {
  packaged: boolean;
  source: ReleaseSource;
  /** Throws where there is none. */
  loadUpdater(): ReleaseUpdater;
  /** Without a folder, it chooses by itself. */
  localVersionInfo(sdkModsPath: string): Promise<VersionReport>;
  /** Also when nobody can tell. */
  isBorderlandsRunning(): Promise<boolean>;
  /** Something would be lost with the application's page. */
  hasUnsaved(): Promise<boolean>;
  changed(state: UpdateState): void;
}

type SelfUpdate = ReturnType<typeof createSelfUpdate>;

export function createSelfUpdate(options: SelfUpdateOptions) {
  const { packaged, source, localVersionInfo } = options;
  let state: UpdateState = {
    status: "idle",
    message: "No update check has run yet.",
    updateInfo: null,
    progress: null,
    error: "",
  };
  let updater: ReleaseUpdater | undefined;
  /** What there is to say while there is no updater. */
  let withoutUpdater: Partial<UpdateState> | undefined;

  function updateState(patch: Partial<UpdateState>): void {
    state = { ...state, ...patch };
    options.changed(state);
  }

  /** Sets the updater up, once; tells whether there is one. */
  function configureAutoUpdater(): boolean {
    if (updater || withoutUpdater) return updater !== undefined;
    let gate = autoUpdaterGate(packaged);
    if (gate.enabled) {
      try {
        updater = options.loadUpdater();
        hear(updater);
        return true;
      } catch (error) {
        gate = packagedLoadFailure(error);
      }
    }
    const { status, message, error } = gate;
    withoutUpdater = { status, message, error };
    updateState(withoutUpdater);
    return false;
  }

  function hear(updater: ReleaseUpdater): void {
    const goOn = (patch: Partial<UpdateState>) => updateState({ ...patch, error: "" });
    updater.on("checking-for-update", () => {
      // What is ready can be installed until the check has found something newer.
      if (!updater.ready) goOn({ status: "checking", message: "Checking for installer updates..." });
    });
    updater.on("update-available", (updateInfo) =>
      goOn({
        status: "available",
        message: `Desktop update available: ${updateInfo.version || "new version"}.`,
        updateInfo,
      }),
    );
    updater.on("update-not-available", (updateInfo) =>
      goOn({ status: "none", message: "No installer update is available.", updateInfo }),
    );
    let toldAt = 0;
    updater.on("download-progress", (progress) => {
      const isNews = state.status !== "progress" || progress.transferred === progress.total;
      if (!isNews && performance.now() - toldAt < BETWEEN_PROGRESS_MS) return;
      toldAt = performance.now();
      goOn({ status: "progress", message: "Downloading the desktop update...", progress });
    });
    updater.on("update-downloaded", (updateInfo) =>
      goOn({
        status: "downloaded",
        message: "Verified update downloaded. Restart to install in the current application location.",
        updateInfo,
      }),
    );
  }

  /** By folder, while they are made: the page asks for one and for a check together. */
  const reports = new Map<string, Promise<VersionReport>>();

  /** One that is still being made may have read the game's files before something was installed. */
  function newReport(folder: string): Promise<VersionReport> {
    const report = localVersionInfo(folder).finally(() => {
      if (reports.get(folder) === report) reports.delete(folder);
    });
    reports.set(folder, report);
    return report;
  }

  async function newestRelease(own: ReleaseUpdater | undefined): Promise<ReleaseInfo> {
    if (!own) {
      const release = await fetchRelease(source);
      // What an earlier check has failed of is no longer so.
      if (state.status === "error") updateState({ ...withoutUpdater });
      return release;
    }
    const { updateInfo } = await own.checkForUpdates();
    if (updateInfo) return updateInfo;
    throw new Error(
      "The update check has no release metadata yet. Retry after the current download finishes.",
    );
  }

  function noteFailedCheck(own: ReleaseUpdater | undefined, error: string): void {
    if (own?.ready && own.info) {
      const message = "Verified update remains ready. The latest release check failed.";
      updateState({ status: "downloaded", message, updateInfo: own.info, error });
    } else updateState({ status: "error", message: "The update check failed.", error });
  }

  async function checkUpdates(sdkModsPath?: string): Promise<CheckUpdatesResult> {
    const folder = textOf(sdkModsPath);
    const report = await (reports.get(folder) ?? newReport(folder));
    const { localManifest: local, sdkTarget, loadedSdk } = report;
    const { appVersion, packageVersion, sdkmodVersion, resourcesVersion } = report;
    const { sdkRequired, sdkRequiredUrl, bundledSdkmod, installedSdkmod } = report;
    const here = {
      local,
      appVersion,
      packageVersion,
      sdkmodVersion,
      resourcesVersion,
      sdkRequired,
      sdkRequiredUrl,
      bundledSdkmod,
      installedSdkmod,
    };
    const own = updater;
    const revision = own?.revision;
    try {
      const release = await newestRelease(own);
      const remote = asManifest(release);
      return {
        ok: true,
        ...here,
        remote,
        sdkTarget,
        loadedSdk,
        ...compareReleases(local, remote, report),
        updater: own ? { ...state, updateInfo: release } : state,
        manifestUrl: updateFeedUrl(source.downloads),
        latestUrl: remote.desktop_installer_download_url,
        desktopInstallerUrl: remote.desktop_installer_download_url,
        manualZipUrl: remote.manual_zip_download_url,
      };
    } catch (error) {
      const message = messageOf(error);
      // A download that has begun meanwhile has the state now.
      if (!own?.busy && own?.revision === revision) noteFailedCheck(own, message);
      return {
        ok: false,
        message,
        ...here,
        remote: {},
        updater: state,
        updateAvailable: false,
        latestUrl: source.downloadPage,
        desktopInstallerUrl: "",
        manualZipUrl: "",
      };
    }
  }

  const noUpdater = () => ({ ok: false, message: state.message, state });

  return {
    latestUpdateState: () => state,
    updateState,
    configureAutoUpdater,
    handlers: handlersOf(updateOperations, {
      async getVersionInfo(_context, sdkModsPath) {
        const report = await newReport(textOf(sdkModsPath));
        // Not the one from before: a download may have ended meanwhile, and nobody would say so again.
        return { ...report, linuxGameUpdate: state.integration ?? null, updateState: state };
      },

      checkUpdates: (_context, sdkModsPath) => checkUpdates(sdkModsPath),

      async downloadUpdate() {
        if (!packaged) {
          return {
            ok: false,
            message: "Updates can be downloaded only in an installed or packaged build.",
          };
        }
        if (!updater) return noUpdater();
        try {
          const result = await updater.downloadUpdate();
          return { ok: true, message: "Update download started.", result, state };
        } catch (error) {
          const message = messageOf(error);
          // Whoever asks twice must not take the running download's state away.
          if (!updater.busy) {
            updateState({ status: "error", message: "Update download failed.", error: message });
          }
          return { ok: false, message };
        }
      },

      async installDownloadedUpdate({ mobile }) {
        if (state.status !== "downloaded") {
          return { ok: false, message: "No downloaded update is ready to install." };
        }
        if (!updater) return noUpdater();
        if (await options.isBorderlandsRunning()) {
          return { ok: false, message: "Close Borderlands 4 before installing the desktop update." };
        }
        // The page has asked its user. Who holds a phone can't see what is open here.
        if (mobile && (await options.hasUnsaved())) return { ok: false, message: UNSAVED };
        try {
          await updater.quitAndInstall();
          return { ok: true, message: "Restarting to install update." };
        } catch (error) {
          const reason = messageOf(error);
          // What was downloaded is lost, as the updater has told.
          if (!updater.ready) return { ok: false, message: reason };
          const message = `Could not start the installer: ${reason}. Close any old ZORV Setup window and retry.`;
          updateState({ status: "downloaded", message, error: reason });
          return { ok: false, message };
        }
      },
    }),
  };
}

/** What a smoke run tells of the updater. Linux may do without one. */
export function probeUpdater(selfUpdate: SelfUpdate, packaged: boolean, platform: NodeJS.Platform) {
  const gate = autoUpdaterGate(packaged);
  if (!gate.enabled) return { ok: true, packaged, enabled: false, message: gate.message };
  const enabled = selfUpdate.configureAutoUpdater();
  const { message, error } = selfUpdate.latestUpdateState();
  return { ok: enabled || platform === "linux", packaged, enabled, message, error };
}
