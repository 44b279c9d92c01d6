import type { GameMachine } from "../game_machine.ts";
import { type GameProcessScan, inspectGameProcesses } from "./linux_runtime.ts";
import { createWindowsGames } from "./windows_games.ts";

export interface RunningGames {
  /** Also when nobody can tell. */
  isRunning(): Promise<boolean>;
  /** Never fails. */
  scan(): Promise<GameProcessScan>;
}

export function createRunningGames(machine: GameMachine): RunningGames {
  switch (machine.platform) {
    case "linux": {
      const scan = () => inspectGameProcesses(machine);
      return {
        scan,
        async isRunning() {
          const { processes, queryFailed } = await scan();
          return queryFailed || processes.length > 0;
        },
      };
    }
    case "win32": {
      const games = createWindowsGames(machine);
      return {
        isRunning: () => games.isRunning().catch(() => true),
        scan: () => games.scan().catch(() => ({ processes: [], queryFailed: true })),
      };
    }
    default:
      // The game is not made for them.
      return { isRunning: async () => true, scan: async () => ({ processes: [], queryFailed: false }) };
  }
}
