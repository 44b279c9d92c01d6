/** What the set-up's page may ask for, and when. */

import { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { normalizeToGameRoot } from "../../game_files/host/index.ts";
import type { LinuxSetupProgress } from "../../game_files/shared/index.ts";
import { type SetupChoice, setupOperations } from "../shared/setup_operations.ts";
import type { SetupService } from "./linux_setup_service.ts";

interface Desk {
  service: SetupService;
  onProgress(progress: LinuxSetupProgress): void;
  /** Ends the set-up, once its page has its answer. */
  quit(): void;
  choose?: typeof choosePath;
}

const LONGEST_PATH = 4096;

const refused = (message: string) => ({ ok: false as const, message });

/** Whatever goes wrong is said in the reply. */
const told = <Reply>(work: () => Promise<Reply>) => work().catch((error) => refused(messageOf(error)));

const isChoice = ({ setupGame, gameRoot }: Record<string, unknown>): boolean =>
  typeof setupGame === "boolean" && typeof gameRoot === "string" && gameRoot.length <= LONGEST_PATH;

export function setupRequests({ service, onProgress, quit, choose = choosePath }: Desk) {
  let installing: Promise<unknown> | undefined;
  let installed = false;
  /** Something about the game was left open. */
  let mayRetry = false;

  const handlers = handlersOf(setupOperations, {
    inspect: () => told(service.inspect),

    chooseGame: () =>
      told(async () => {
        if (installing) return refused("Installation is already running.");
        const folder = await choose({ ask: "folder", title: "Choose the Borderlands 4 game folder" });
        // Players choose the folder that they know, which may lie within the game's.
        return folder ? { ok: true, root: normalizeToGameRoot(folder) } : { ok: true, canceled: true };
      }),

    async install(_context, choice: SetupChoice) {
      if (installing) return refused("Installation is already running.");
      if (installed && !mayRetry) return refused("ZORV is already installed. Launch it below.");
      if (!isChoice(recordOf(choice))) return refused("Invalid setup options.");
      const { gameRoot, setupGame } = choice;
      const installation = service.install({ gameRoot, setupGame }, onProgress);
      installing = installation;
      const result = await installation;
      installing = undefined;
      if (result.ok) {
        installed = true;
        mayRetry = result.game?.state === "pending";
      }
      return result;
    },

    launch: () =>
      told(async () => {
        if (installing) return refused("Wait for game setup to finish before launching ZORV.");
        if (!installed) return refused("Install ZORV before launching it.");
        await service.launchInstalled();
        setImmediate(quit);
        return { ok: true };
      }),
  });

  return {
    handlers,
    isInstalling: () => installing !== undefined,
    /** Settles when nothing is being installed any more. */
    idle: async (): Promise<void> => void (await installing),
  };
}
