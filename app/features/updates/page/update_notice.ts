/** What there is to do about the versions, in the words of the banner and of the notice at the start. */

import { sdkModNeedsAttention } from "../../../page/actions/delivery_readiness.ts";
import { isNewerPublicVersion } from "../../../shared/public_versions.ts";
import { extraDashboardsText } from "../../game_files/shared/index.ts";
import type { UpdateState } from "../shared/update_state.ts";
import type { UpdateReport } from "./versions.ts";

export interface UpdateNotice {
  kind: "downloaded" | "progress" | "app" | "package" | "sdk";
  title: string;
  message: string;
  showDownload?: true;
  showInstall?: true;
  /** The file, to be installed by hand. */
  showInstaller?: true;
}

export const percentOf = ({ progress }: Pick<UpdateState, "progress">): string =>
  progress && Number.isFinite(progress.percent) ? `${progress.percent.toFixed(1)}%` : "";

/** Of the newest release that is known: the updater may have looked for one because a phone has asked. */
export const remoteAppVersion = ({ remote }: UpdateReport, { updateInfo }: UpdateState): string =>
  updateInfo?.version || remote?.desktop_version || remote?.app_version || remote?.package_version || "";

/** Newer items don't reach players through it. */
export const isOlderMod = ({ sdkmodVersion }: UpdateReport, runningMod: string): boolean =>
  isNewerPublicVersion(sdkmodVersion, runningMod);

export const olderModText = ({ sdkmodVersion }: UpdateReport, runningMod: string): string =>
  `The running game has mod ${runningMod}, and this app needs ${sdkmodVersion}. Newer items may not arrive.`;

export const FAILED_INSTALL = "The last update failed.";

export const RESTART_NOTE =
  "If the SDK mod is updated, close and restart Borderlands 4 before testing live actions.";

/** The first rule that applies. */
export function updateNoticeInfo(report: UpdateReport, state: UpdateState): UpdateNotice | undefined {
  const newer = `A newer desktop app is available: ${report.appVersion} → ${remoteAppVersion(report, state) || "latest"}.`;
  if (state.status === "downloaded") {
    return {
      kind: "downloaded",
      title: "Desktop App Update Ready",
      message: `The desktop app update has downloaded. Restart the desktop app to install it. ${RESTART_NOTE}`,
      showInstall: true,
    };
  }
  if (state.status === "progress") {
    return {
      kind: "progress",
      title: "Downloading Desktop App Update",
      message: ["The desktop app update is downloading.", percentOf(state)].filter(Boolean).join(" "),
    };
  }
  if (state.status === "available") {
    return {
      kind: "app",
      title: "Desktop App Update Available",
      message: `${newer} Download it here, then restart and install when it is ready. ${RESTART_NOTE}`,
      showDownload: true,
      showInstaller: true,
    };
  }
  if (report.desktopUpdateAvailable) {
    return {
      kind: "app",
      title: "Desktop App Update Available",
      message: `${newer} Open the installer download to update.`,
      showInstaller: true,
    };
  }
  if (report.packageUpdateAvailable) {
    const { packageVersion, packageBuildChanged, remote } = report;
    const what = packageBuildChanged
      ? `A newer rebuild of Brassfern ${packageVersion} is available.`
      : `A newer Brassfern package is available: ${packageVersion} → ${remote?.package_version || "latest"}.`;
    return {
      kind: "package",
      title: "Brassfern Update Available",
      message: `${what} Update the Desktop App and Game SDK Mod together. ${RESTART_NOTE}`,
      showInstaller: true,
    };
  }
  return gameNotice(report);
}

/** Names further copies of our dashboard. No installation takes them away, so they are left to the player. */
export function dashboardCopies({ shiftIntegration }: UpdateReport): string {
  const { files, enabled, conflicts = [] } = shiftIntegration;
  const isInstalled = files?.pak.matches && files.companion.matches && enabled;
  return isInstalled && conflicts.length ? extraDashboardsText(conflicts) : "";
}

function gameNotice(report: UpdateReport): UpdateNotice | undefined {
  const { installedSdkmod, shiftIntegration } = report;
  const isDashboardOff = shiftIntegration.status !== "current";
  if (!isDashboardOff && !sdkModNeedsAttention(report)) return undefined;
  const title = isDashboardOff ? "SHiFT Integration Needs Attention" : "SDK Mod Needs Attention";
  const copies = !sdkModNeedsAttention(report) && dashboardCopies(report);
  if (copies) return { kind: "sdk", title, message: copies };
  const { message } = isDashboardOff ? shiftIntegration : installedSdkmod;
  return {
    kind: "sdk",
    title,
    message: `${message} Open Updates to repair the complete game integration. Restart Borderlands 4 after changing game files.`,
  };
}
