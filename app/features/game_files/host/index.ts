import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { log, printJson } from "../../../host/log.ts";
import { editorPrefs } from "../../tarv_editor/host/index.ts";
import { inspectPak } from "./dashboard/inspect_pak.ts";
import { createPakPriority } from "./dashboard/shift_pak_priority.ts";
import { createDesktopPriority } from "./desktop_priority.ts";
import { createFindTarget } from "./find_target.ts";
import { bl4GameRootCandidates } from "./game_folders.ts";
import { thisGameMachine } from "./game_machine.ts";
import type { GameSide } from "./game_side.ts";
import { createGameFolders } from "./install/game_folder.ts";
import { createStackInstall } from "./install/stack_install.ts";
import { createRunningGames } from "./running/running_games.ts";
import { createSdkLog, sdkLogHandlers } from "./sdk_log.ts";
import { sdkHandlers } from "./sdk_operations.ts";
import { loadedSdkState } from "./sdk_target.ts";
import { shippedWith } from "./shipped.ts";
import { createStackReport } from "./stack_report.ts";

export type { GameSide } from "./game_side.ts";
export { readTextTail } from "./sdk_log.ts";

export function gameFiles(core: HostCore) {
  const { bridge, profile, packaged, commandLine } = core;
  const sdkLog = createSdkLog({
    override: process.env.ZORV_UNREALSDK_LOG,
    gameFolders: bl4GameRootCandidates,
  });

  const machine = thisGameMachine(packaged);
  const games = createRunningGames(machine);
  const shipped = shippedWith(core);
  const remembered = async () => (await editorPrefs(profile).read()).sdkModsPath;
  const findTarget = createFindTarget({ machine, games, remembered });
  const report = createStackReport(shipped, findTarget);
  const folders = createGameFolders(machine, profile);
  const install = createStackInstall({ machine, games, shipped, profile, findTarget, report, folders });

  const desktopPriority = createDesktopPriority({
    request: bridge.request,
    paks: {
      bundleRoot: shipped.dashboard,
      resolveTarget: findTarget,
      gameRunning: games.isRunning,
      ...createPakPriority(() => shipped.publisher.competingDashboardSha256),
    },
  });

  const gameSide: GameSide = {
    ...report,
    resolveSdkTarget: findTarget,
    isBorderlandsRunning: games.isRunning,
    inspectPak: (gameRoot) => inspectPak(shipped.dashboard, gameRoot),
    desktopPriority: desktopPriority.info,
    async loadedSdkState(question) {
      const { processes } = await games.scan();
      const { platform } = machine;
      return loadedSdkState({ ...question, isRunning: question.target.running, platform, processes });
    },
  };

  return {
    ...{ sdkLog, gameSide },
    handlers: [sdkLogHandlers(sdkLog), sdkHandlers({ findTarget, report, install, remembered })],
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
      for (const outcome of await install.finish()) log(outcome);
    },
    hold: desktopPriority.stop,
  } satisfies HostFeature & Record<string, unknown>;
}
