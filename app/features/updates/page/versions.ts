/** What is known of the versions here and of the newest one; whatever shows them hears of each change. */

import { downloadPage } from "../../../../publisher.json";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { LocalReleaseManifest } from "../shared/release.ts";
import type { CheckUpdatesResult, ReleaseDifference } from "../shared/update_operations.ts";
import type { UpdateState } from "../shared/update_state.ts";
import type { VersionInfo } from "../shared/version_info.ts";

/** The last report, with what the last successful check has found. */
export type UpdateReport = VersionInfo & Partial<ReleaseDifference> & { remote?: LocalReleaseManifest };

export const { sdkModsPath } = elementGroup({ sdkModsPath: "input" });

export const versionState = stateSlice({
  versionInfo: null as UpdateReport | null,
  latestUpdateState: null as UpdateState | null,
  /** A page for people, until a check has told the file itself. */
  latestDownloadUrl: downloadPage,
  manualZipDownloadUrl: downloadPage,
  /** Since when the newest release is known; nothing after a check that has failed. */
  updatesCheckedAt: null as Date | null,
});

const listeners = createListeners<"changed">();
const changed = () => listeners.tell("changed");

export const onVersionsChanged = (listener: () => void) => listeners.on("changed", listener);

const reports = newestAnswers();

/** What the last successful check has found: it may come before the first report. */
let checked: Partial<UpdateReport> = {};

/** Undefined when another folder was chosen meanwhile: then it says nothing of that one. */
export async function refreshVersionInfo(): Promise<UpdateReport | undefined> {
  const folder = sdkModsPath.value.trim();
  const report = await reports.wait(zorv.getVersionInfo(folder));
  if (!report || sdkModsPath.value.trim() !== folder) return undefined;
  const { ok, path } = report.sdkTarget;
  if (!folder && ok) setTextValue(sdkModsPath, path);
  versionState.versionInfo = { ...checked, ...versionState.versionInfo, ...report };
  takeUpdateState(report.updateState);
  return versionState.versionInfo;
}

export const currentVersionInfo = async (): Promise<Partial<VersionInfo>> =>
  versionState.versionInfo ?? (await refreshVersionInfo()) ?? {};

/** Started without its mod, the game would stay unconnected. */
export function isGameReady(): boolean {
  const { hasOak2, requiredMods } = versionState.versionInfo ?? {};
  // Switched off in the game's own menu of mods, it does not connect either. Without settings, it is on.
  const mod = requiredMods?.mods.find(({ moduleName }) => moduleName === "Plovrin");
  const isOff = mod?.available && !mod.enabled;
  return hasOak2 === true && requiredMods?.allInstalled === true && !isOff;
}

export function takeUpdateState(state: UpdateState): void {
  versionState.latestUpdateState = state;
  changed();
}

/** The newest release, and how the versions here stand to it. A failed check says nothing new of either. */
export async function checkUpdates(): Promise<CheckUpdatesResult> {
  // In this order, the host reads the game's files once for both.
  const report = refreshVersionInfo();
  const [reply] = await Promise.all([zorv.checkUpdates(sdkModsPath.value.trim()), report]);
  if (reply.ok) {
    // The player may have chosen another folder while the server took its time: of that one, this says nothing.
    const { ok, message, updater, sdkTarget, installedSdkmod, loadedSdk, ...found } = reply;
    checked = found;
    if (versionState.versionInfo) versionState.versionInfo = { ...versionState.versionInfo, ...found };
    versionState.latestDownloadUrl = reply.desktopInstallerUrl || reply.latestUrl;
    versionState.manualZipDownloadUrl = reply.manualZipUrl || versionState.manualZipDownloadUrl;
    versionState.updatesCheckedAt = new Date();
  }
  if (!reply.ok) versionState.updatesCheckedAt = null;
  takeUpdateState(reply.updater);
  return reply;
}
