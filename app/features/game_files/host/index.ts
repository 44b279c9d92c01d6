import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { log, printJson } from "../../../host/log.ts";
import type {
  DesktopPriorityInfo,
  LinuxGameUpdateState,
  LoadedSdkStatus,
  PakPriorityResult,
  QuillarnFolderInfo,
  SdkModFileInfo,
  SdkModsReply,
  SdkTarget,
  ShiftIntegrationStatus,
} from "../shared/index.ts";
import { inspectPak } from "./dashboard/inspect_pak.ts";
import { createPakPriority } from "./dashboard/shift_pak_priority.ts";
import { createDesktopPriority } from "./desktop_priority.ts";
import { bl4GameRootCandidates, uniquePaths } from "./game_folders.ts";
import { normalizeToGameRoot } from "./game_root.ts";
import { createGameTools } from "./game_tools.ts";
import { discoverInstalledLinuxSdk } from "./in_step/installed_sdk.ts";
import {
  createLinuxGameUpdate,
  type LinuxGameUpdate,
  type SetupReceipt,
} from "./in_step/linux_game_update.ts";
import { letGameLoadSdk } from "./proton/native_override.ts";
import { createSdkLog, sdkLogHandlers } from "./sdk_log.ts";
import { sdkHandlers } from "./sdk_operations.ts";
import { loadedSdkState } from "./sdk_target.ts";

export { bl4GameRootCandidates } from "./game_folders.ts";
export { isBl4Root, normalizeToGameRoot } from "./game_root.ts";
export { createGameTools, type GameTools } from "./game_tools.ts";
export { gameIntegration } from "./proton/game_integration.ts";
export type { Bootstrap } from "./proton/game_runtime.ts";
export { type OwnProcess, ownProcesses, settingsOf } from "./running/linux_runtime.ts";
export { readTextTail } from "./sdk_log.ts";

/** How often an update that waits for the game looks whether it is closed. */
const RETRY_MS = 15_000;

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

interface Neighbours {
  /** What the set-up on Linux has noted when it last ran. */
  setupReceipt(): Promise<SetupReceipt | undefined>;
  /** Tells how the game's files stand to this version. */
  inStep(state: LinuxGameUpdateState): void;
  /** Tells whether the game is going to show our dashboard. */
  dashboard(state: PakPriorityResult): void;
}

export function gameFiles(core: HostCore, { setupReceipt, inStep, dashboard }: Neighbours) {
  const { bridge, profile, packaged, commandLine, appVersion } = core;
  let update: LinuxGameUpdate | undefined;
  let retries: NodeJS.Timeout | undefined;
  const tools = createGameTools(core, {
    async installed(gameRoot) {
      await update?.recordExplicitInstall(gameRoot);
      await tools.folders.update(gameRoot, (write) => letGameLoadSdk(gameRoot, write));
    },
  });
  const { machine, games, shipped, remembered, findTarget, report, install } = tools;

  const sdkLog = createSdkLog({
    override: process.env.ZORV_UNREALSDK_LOG,
    // The launchers need not know the game that the player has chosen.
    async gameFolders() {
      const chosen = normalizeToGameRoot(await remembered().catch(() => ""));
      return uniquePaths([chosen, ...bl4GameRootCandidates(machine)]);
    },
  });

  /** A package is replaced by newer ones. On Windows, the player is told what to install then. */
  function linuxGameUpdate(): LinuxGameUpdate | undefined {
    if (!packaged || machine.platform !== "linux") return undefined;
    const { APPIMAGE } = machine.env;
    return createLinuxGameUpdate({
      ...tools,
      profile,
      version: appVersion,
      receipt: setupReceipt,
      onState: inStep,
      desktopPath: APPIMAGE || process.execPath,
      appImage: Boolean(APPIMAGE),
      discover: async () => discoverInstalledLinuxSdk(machine, await remembered()),
    });
  }

  const desktopPriority = createDesktopPriority({
    request: bridge.request,
    paks: {
      bundleRoot: shipped.dashboard,
      resolveTarget: findTarget,
      gameRunning: games.isRunning,
      ...createPakPriority(() => shipped.publisher.competingDashboardSha256),
      changed: dashboard,
    },
  });

  const gameSide: GameSide = {
    ...report,
    refusesSdkManager: install.refusesSdkManager,
    resolveSdkTarget: findTarget,
    isBorderlandsRunning: games.isRunning,
    inspectPak: (gameRoot) => inspectPak(shipped.dashboard, gameRoot),
    desktopPriority: desktopPriority.info,
    async loadedSdkState(question) {
      const isRunning = question.target.running;
      const { processes } = isRunning ? await games.scan() : { processes: [] };
      return loadedSdkState({ ...question, isRunning, platform: machine.platform, processes });
    },
  };

  return {
    sdkLog,
    gameSide,
    handlers: [
      sdkLogHandlers(sdkLog),
      sdkHandlers({
        findTarget,
        report,
        install,
        remembered,
        choose: core.userLanguage.choosePath,
      }),
    ],
    modes: {
      async install() {
        const reply = await install.installBundledSdkMods(commandLine.sdkModsPath);
        printJson(reply, 2);
        return reply.ok ? 0 : 2;
      },
    },
    // Neither is worth a later window: on Windows, it takes other programs to find out what runs.
    async opened() {
      desktopPriority.start();
      // First: it is to know of a game that is finished only now.
      update = linuxGameUpdate();
      for (const outcome of await install.finish()) log(outcome);
      if (!update) return;
      void update.run();
      retries = setInterval(() => update?.run({ retry: true }), RETRY_MS).unref();
    },
    // The set-up opens the application at its end, and may have finished what was left open.
    launchedAgain: () => update?.run(),
    hold() {
      clearInterval(retries);
      return desktopPriority.stop();
    },
  } satisfies HostFeature & Record<string, unknown>;
}
