import { join } from "node:path";
import type { SdkTarget } from "../shared/index.ts";
import { bl4GameRootCandidates } from "./game_folders.ts";
import type { GameMachine } from "./game_machine.ts";
import { SDK_MODS } from "./game_root.ts";
import type { RunningGames } from "./running/running_games.ts";
import { selectSdkTarget } from "./sdk_target.ts";

export type FindTarget = (sdkModsPath?: string) => Promise<SdkTarget>;

interface Knowledge {
  machine: GameMachine;
  games: RunningGames;
  /** The "sdk_mods" folder that the user has chosen before. */
  remembered(): Promise<string>;
}

/** Looks anew each time: a game may be installed, moved or started while we run. */
export const createFindTarget =
  ({ machine, games, remembered }: Knowledge): FindTarget =>
  async (explicit = "") => {
    const { processes, queryFailed } = await games.scan();
    const inside = (gameRoot: string) => gameRoot && join(gameRoot, SDK_MODS);
    const chosen = await selectSdkTarget({
      explicit: String(explicit ?? ""),
      running: processes.map(({ gameRoot }) => inside(gameRoot)),
      remembered: await remembered().catch(() => ""),
      candidates: () => bl4GameRootCandidates(machine).map(inside),
      platform: machine.platform,
    });
    return { ...chosen, running: queryFailed || processes.length > 0, runningQueryFailed: queryFailed };
  };
