/**
 * What belongs into the game's folder: the SDK manager, which loads mods, our own mods, and the dashboard. An
 * installation is named by its "sdk_mods" folder; an empty path leaves the choice to the host, which never guesses.
 */

import {
  forPageAndPhone,
  type HostResult,
  narrowedForPhone,
  type PageMethods,
} from "../../../shared/page_api.ts";

/** Every reply says in a sentence how it went. */
interface Told extends HostResult {
  message: string;
}

export type StoreKind = "steam" | "epic" | "heroic" | "legendary" | "unknown";

/** Which files of the SDK manager are there. */
export type Oak2Markers = Record<
  "dsound" | "unrealsdkDll" | "pyunrealsdkDll" | "unrealsdkToml" | "mainPy" | "modsBase" | "consoleModMenu",
  boolean
>;

export interface Oak2Inspection extends Told {
  /** All that is needed is there, whatever its version. */
  present: boolean;
  versionOk: boolean;
  gameRoot: string;
  sdkModsPath: string;
  /** Empty when none is told. */
  displayVersion: string;
  requiredVersion: string;
  requiredTag: string;
  storeKind: StoreKind;
  markers: Oak2Markers;
  downloadUrl: string;
  repoUrl: string;
  licenseUrl: string;
  installGuideUrl: string;
}

/** What a mod's own file of settings says. */
export interface ModEnabledState {
  /** There is such a file. */
  available: boolean;
  enabled: boolean;
  path: string;
  settings: Record<string, unknown> | null;
  /** Why it could not be read. */
  error?: string;
}

export interface RequiredMod extends ModEnabledState {
  moduleName: string;
  label: string;
  installed: boolean;
}

export interface RequiredModsReport extends Told {
  allInstalled: boolean;
  allEnabled: boolean;
  mods: RequiredMod[];
}

export interface EnableModsResult extends Told {
  path: string;
  settingsDir: string;
  /** Those that are enabled by now. */
  mods: { moduleName: string; label: string; path: string; enabled: true }[];
}

/** The mod file that ships with the application, or the one in the game's folder. */
export interface SdkModFileInfo {
  available: boolean;
  path: string;
  /** Empty when there is none. */
  sha256: string;
  status: "bundled" | "missing" | "current" | "different" | "detected" | "unverified";
  /** Said of the one in the game's folder. */
  matchesBundled?: boolean;
  message: string;
}

export interface QuillarnFolderInfo {
  available: boolean;
  path: string;
  status: "bundled" | "detected" | "missing";
  message: string;
}

/** The installation that is meant, or why none could be chosen. */
export interface SdkTarget extends Told {
  /** Its "sdk_mods" folder; the one that was refused, or empty, when not `ok`. */
  path: string;
  gameRoot?: string;
  /** The game that runs is another one. */
  runningMismatch?: boolean;
  /** Those that the user can choose from. */
  candidates?: string[];
  /** Also when nobody can tell whether it runs. */
  running: boolean;
  runningQueryFailed: boolean;
}

/** Holds what could be found out; a refusal may have a message alone. */
export interface SdkModsReply extends Told, Partial<Omit<SdkTarget, keyof Told>> {
  destination?: string;
  quillarnDestination?: string;
  installedSdkmod?: SdkModFileInfo;
  installedQuillarn?: QuillarnFolderInfo;
  oak2?: Oak2Inspection;
  oak2Present?: boolean;
  hasOak2?: boolean;
  sdkPresent?: boolean;
  zorvInstalled?: boolean;
  hasZorv?: boolean;
  requiredMods?: RequiredModsReport;
}

export interface SdkInstallReply extends SdkModsReply {
  sha256?: string;
  gameWasRunning?: boolean;
  /** Where the mod file is that was there before; empty when there was none, or the same. */
  modBackup?: string;
  enabledMods?: EnableModsResult;
  runtime?: Oak2InstallResult;
  pak?: PakInstallResult;
}

export interface Oak2InstallResult extends Told {
  gameRoot?: string;
  sdkModsPath?: string;
  /** There was one, which was left as it is. */
  preserved?: true;
  oak2?: Oak2Inspection;
  dryRun?: true;
  copyPairs?: { source: string; destination: string }[];
  zipPath?: string;
  sha256?: string;
  /** An administrator had to allow it. */
  elevated?: boolean;
  storeKind?: StoreKind;
  noticePath?: string;
}

/** Paths are empty where there was nothing to keep. */
export interface PakInstallResult {
  installed: true;
  /** Both files were there already. */
  unchanged: boolean;
  destination: string;
  companionDestination: string;
  backup: string;
  companionBackup: string;
  settingsBackup: string;
  enabled: EnableModsResult;
}

export interface SdkManagerOptions {
  /** Windows alone can install beside a running game. */
  allowGameRunning?: boolean;
  /** Gets the SDK manager and says what it would do. */
  dryRun?: boolean;
  /** False leaves our own mods out, and only enables those that are there. */
  installZorv?: boolean;
}

export interface SdkManagerReply extends SdkModsReply {
  gameWasRunning?: boolean;
  oak2Install?: Oak2InstallResult;
  sdkModInstall?: SdkInstallReply | null;
  enabledMods?: EnableModsResult | null;
  /** How it is now. */
  detection?: SdkModsReply;
  noticePath?: string;
  license?: { spdx: string; repoUrl: string; licenseUrl: string };
}

export const sdkStackOperations = {
  detectSdkMods: forPageAndPhone<[], SdkModsReply>(),
  /** The page's user chooses in a dialog, the phone's names the folder. */
  browseSdkMods: narrowedForPhone<[path?: string], SdkModsReply>(),
  installSdkMod: forPageAndPhone<[sdkModsPath?: string], SdkInstallReply>(),
  detectOak2: forPageAndPhone<[sdkModsPath?: string], SdkModsReply>(),
  recheckSdkStack: forPageAndPhone<[sdkModsPath?: string], SdkModsReply>(),
  installOak2: forPageAndPhone<[sdkModsPath?: string, options?: SdkManagerOptions], SdkManagerReply>(),
  enableRequiredSdkMods: forPageAndPhone<[sdkModsPath?: string], SdkModsReply & Partial<EnableModsResult>>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof sdkStackOperations> {}
}

/** How the mod that the running game has loaded stands to the one in its folder. */
export interface LoadedSdkStatus {
  status: "not_running" | "wrong_installation" | "unverified" | "current" | "restart_required";
  message: string;
}

/** Whether the dashboard in the game's folder is the one that ships. */
export interface ShiftIntegrationStatus extends Told {
  status: "current" | "attention" | "unverified";
  files?: Record<"pak" | "companion", { path: string; sha256: string; matches: boolean }>;
  enabled?: boolean;
  /** Further copies, which the game may load in its place. */
  conflicts?: string[];
}

export interface PakPriorityResult extends Told {
  status: string;
}

/** What the player reads of further copies, whoever has found them. */
export const extraDashboardsText = (names: readonly string[]): string =>
  `Additional SHiFT dashboard PAK detected: ${names.join(", ")}. Review these files before starting Borderlands 4.`;

/** How this session stands, with the running game and in its folder. */
export interface DesktopPriorityInfo {
  runtime: Told & Record<string, unknown>;
  pak: PakPriorityResult;
}
