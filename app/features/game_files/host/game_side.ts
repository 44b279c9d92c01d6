import type {
  DesktopPriorityInfo,
  LoadedSdkStatus,
  QuillarnFolderInfo,
  SdkModFileInfo,
  SdkModsReply,
  SdkTarget,
  ShiftIntegrationStatus,
} from "../shared/index.ts";

/** What the other features may ask about the game's folder. Nothing here fails: replies say what is the matter. */
export interface GameSide {
  /** Without a path: the one that runs, else the one that is remembered, else the only one there is. */
  resolveSdkTarget(sdkModsPath?: string): Promise<SdkTarget>;
  /** Also when nobody can tell. */
  isBorderlandsRunning(): Promise<boolean>;
  detectOak2Status(sdkModsPath: string): Promise<SdkModsReply>;
  /** What there is of the SDK manager is the player's own, and incomplete. */
  refusesSdkManager(gameRoot: string): Promise<boolean>;
  bundledSdkmodInfo(): Promise<SdkModFileInfo>;
  bundledQuillarnInfo(): Promise<QuillarnFolderInfo>;
  installedSdkmodInfo(file: string, bundledSha256: string): Promise<SdkModFileInfo>;
  inspectPak(gameRoot: string): Promise<ShiftIntegrationStatus>;
  loadedSdkState(question: {
    target: SdkTarget;
    /** Of the installed mod file. */
    installed: { path: string; sha256: string };
    /** The `sdk_runtime` of the game's status, if there was one. */
    runtime: unknown;
  }): Promise<LoadedSdkStatus>;
  desktopPriority(): DesktopPriorityInfo;
}
