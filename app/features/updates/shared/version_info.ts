import type {
  DesktopPriorityInfo,
  LinuxGameUpdateState,
  LoadedSdkStatus,
  Oak2Inspection,
  QuillarnFolderInfo,
  RequiredModsReport,
  SdkModFileInfo,
  SdkTarget,
  ShiftIntegrationStatus,
} from "../../game_files/shared/index.ts";
import type { LocalReleaseManifest } from "./release.ts";
import type { UpdateState } from "./update_state.ts";

/** Which build runs, what it ships for the game, and how the chosen installation of the game stands to that. */
export interface VersionReport {
  ok: true;
  appVersion: string;
  runtimeVersion: string;
  platform: NodeJS.Platform;
  osRelease: string;
  packageVersion: string;
  sdkmodVersion: string;
  resourcesVersion: string;
  sdkRequired: string;
  sdkRequiredUrl: string;
  oak2: Oak2Inspection | null;
  oak2Present: boolean;
  hasOak2: boolean;
  /** A part of it is there that is the player's own: ours is not installed over that. */
  refusesSdkManager: boolean;
  requiredMods: RequiredModsReport | null;
  packaged: boolean;
  localManifest: LocalReleaseManifest & {
    /** Why what ships could not be read. */
    error?: string;
  };
  bundledSdkmod: SdkModFileInfo;
  bundledQuillarn: QuillarnFolderInfo;
  installedSdkmod: InstalledSdkmod;
  sdkTarget: SdkTarget;
  loadedSdk: LoadedSdkStatus;
  shiftIntegration: ShiftIntegrationStatus;
  desktopPriority: DesktopPriorityInfo;
}

/** The same, with how far the application's own update is by now. */
export interface VersionInfo extends VersionReport {
  linuxGameUpdate: LinuxGameUpdateState | null;
  updateState: UpdateState;
}

export interface InstalledSdkmod extends SdkModFileInfo {
  /** Missing where no installation could be chosen. */
  sdkModsPath?: string;
}
