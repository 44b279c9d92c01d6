import {
  forPageAndPhone,
  type HostResult,
  notification,
  type PageMethods,
  type PageSubscriptions,
} from "../../../shared/page_api.ts";
import type { LocalReleaseManifest } from "./release.ts";
import type { UpdateState } from "./update_state.ts";
import type { VersionInfo } from "./version_info.ts";

/** What a check has found, and what the versions here were then. */
export type CheckUpdatesResult = HostResult & {
  local: LocalReleaseManifest;
  /** Empty after a check that has failed. */
  remote: LocalReleaseManifest;
  updater: UpdateState;
  updateAvailable: boolean;
  latestUrl: string;
  desktopInstallerUrl: string;
  manualZipUrl: string;
} & Pick<
    VersionInfo,
    | "appVersion"
    | "packageVersion"
    | "sdkmodVersion"
    | "resourcesVersion"
    | "sdkRequired"
    | "sdkRequiredUrl"
    | "bundledSdkmod"
    | "installedSdkmod"
  > &
  Partial<Pick<VersionInfo, "sdkTarget" | "loadedSdk"> & ReleaseDifference & { manifestUrl: string }>;

export interface ReleaseDifference {
  packageVersionChanged: boolean;
  /** The same version, made anew. */
  packageBuildChanged: boolean;
  packageUpdateAvailable: boolean;
  desktopUpdateAvailable: boolean;
  updateAvailable: boolean;
}

interface UpdaterReply extends HostResult {
  message: string;
  result?: string[];
  state?: UpdateState;
}

export const updateOperations = {
  checkUpdates: forPageAndPhone<[sdkModsPath?: string], CheckUpdatesResult>(),
  /** Answers once the package is there and has been verified. */
  downloadUpdate: forPageAndPhone<[], UpdaterReply>(),
  installDownloadedUpdate: forPageAndPhone<[], UpdaterReply>(),
  getVersionInfo: forPageAndPhone<[sdkModsPath?: string], VersionInfo>(),
};

export const updateNotifications = { onUpdateState: notification<UpdateState>() };

declare global {
  interface ZorvApi
    extends PageMethods<typeof updateOperations>,
      PageSubscriptions<typeof updateNotifications> {}
}
