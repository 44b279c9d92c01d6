import { join } from "node:path";
import type { HostCore } from "../../../host/core.ts";
import { editorPrefs } from "../../tarv_editor/host/index.ts";
import { createFindTarget } from "./find_target.ts";
import { type GameMachine, thisGameMachine } from "./game_machine.ts";
import { SDK_MODS } from "./game_root.ts";
import { createGameFolders } from "./install/game_folder.ts";
import { createStackInstall } from "./install/stack_install.ts";
import { createRunningGames } from "./running/running_games.ts";
import { shippedWith } from "./shipped.ts";
import { createStackReport } from "./stack_report.ts";

type Place = Pick<HostCore, "packaged" | "profile" | "resources" | "appResources">;

export type GameTools = ReturnType<typeof createGameTools>;

interface Options {
  machine?: GameMachine;
  /** Hears of each game that the user has had made ready. */
  installed?(gameRoot: string): unknown;
}

/** What finds the game and changes its folder. */
export function createGameTools(place: Place, { installed, ...options }: Options = {}) {
  const { packaged, profile } = place;
  const { machine = thisGameMachine(packaged) } = options;
  const games = createRunningGames(machine);
  const shipped = shippedWith(place);
  const prefs = editorPrefs(profile);
  /** The "sdk_mods" folder that the user has chosen before. */
  const remembered = async () => (await prefs.read()).sdkModsPath;
  /** For a game that he chooses elsewhere than on the page. */
  const remember = (gameRoot: string) =>
    prefs.remember({ sender: { id: "set-up" } }, { sdkModsPath: join(gameRoot, SDK_MODS) });
  const findTarget = createFindTarget({ machine, games, remembered });
  const report = createStackReport(shipped, findTarget);
  const folders = createGameFolders(machine, profile);
  const tools = { machine, games, shipped, findTarget, report, folders };
  const install = createStackInstall({ ...tools, profile, ...(installed && { installed }) });
  return { ...tools, remembered, remember, install };
}
