/**
 * A new version of the application brings new files for the game. On Linux, where it can replace itself at any time, this
 * puts them into the game that it looks after, as soon as that is closed. Nothing is replaced that isn't known to be ours.
 */

import { realpath } from "node:fs/promises";
import { relative } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { messageOf } from "../../../../shared/errors.ts";
import { isNewerPublicVersion } from "../../../../shared/public_versions.ts";
import type { GameSetupResult, LinuxGameUpdateState } from "../../shared/index.ts";
import type { GameMachine } from "../game_machine.ts";
import { detectStoreKind, isBl4Root } from "../game_root.ts";
import type { GameFolders, OpenFolder } from "../install/game_folder.ts";
import { inspectOak2Install } from "../install/oak2_install.ts";
import { isUntold, lacksRuntime, letGameLoadSdk } from "../proton/native_override.ts";
import { assertGameIdle, GameBusy } from "../running/game_idle.ts";
import type { Shipped } from "../shipped.ts";
import {
  MANAGED,
  placesIn,
  planManaged,
  planSpawningMod,
  refuseLinks,
  shippedIdentities,
} from "./managed_files.ts";
import { type GameUpdateRecord, updateRecordOf } from "./update_record.ts";

/** What the set-up has noted when it last ran. */
export interface SetupReceipt {
  /** The copy of the application that it has installed. */
  appPath: string;
  installedAt: string;
  game: GameSetupResult;
}

interface Options {
  machine: GameMachine;
  folders: GameFolders;
  shipped: Shipped;
  profile: string;
  /** What the user starts. */
  desktopPath: string;
  /** Whether that is a single file, which may be there without having been installed. */
  appImage: boolean;
  version: string;
  /** None where the set-up has never run. Fails when it can't be read. */
  receipt(): Promise<SetupReceipt | undefined>;
  /** The game that already has our mod, where nothing says which one is meant. */
  discover(): Promise<{ root?: string | undefined; error?: string }>;
  onState(state: LinuxGameUpdateState): void;
}

export type LinuxGameUpdate = ReturnType<typeof createLinuxGameUpdate>;

const outcome =
  (status: LinuxGameUpdateState["status"]) =>
  (message: string, gameRoot = ""): LinuxGameUpdateState => ({ status, message, gameRoot });
const current = outcome("current");
const pending = outcome("pending");
const attention = outcome("attention");
const skipped = outcome("skipped");

export function createLinuxGameUpdate(options: Options) {
  const { machine, folders, shipped, desktopPath, appImage, version } = options;
  const records = updateRecordOf(options.profile, desktopPath);
  let state: LinuxGameUpdateState | null = null;
  let running: Promise<LinuxGameUpdateState> | undefined;
  /** The game whose files are in step, if any: its Windows may still have to be told to load the SDK. */
  let inStep = "";

  const isOfNewerDesktop = (record: GameUpdateRecord | undefined): boolean =>
    record !== undefined && isNewerPublicVersion(record.version, version);

  /** How things stand between this copy of the application and the set-up. */
  async function circumstances() {
    const record = await records.read();
    const receipt = await options.receipt();
    const setupEpoch = receipt?.installedAt ?? null;
    const [installed, own] = await Promise.all(
      [receipt?.appPath ?? "", desktopPath].map((path) => realpath(path).catch(() => "")),
    );
    return {
      record,
      receipt,
      setupEpoch,
      isInstalled: appImage && installed !== "" && installed === own,
      isManual: record?.manual === true && record.setupEpoch === setupEpoch,
    };
  }
  type Circumstances = Awaited<ReturnType<typeof circumstances>>;

  async function pass(): Promise<LinuxGameUpdateState> {
    const now = await circumstances();
    const { record, receipt, isInstalled, isManual } = now;
    if ((isInstalled || !appImage) && receipt?.game.state === "skipped" && !isManual) {
      return skipped("Desktop-only installation. Game files are managed separately.");
    }
    if (isOfNewerDesktop(record)) {
      return attention(
        "A newer desktop already manages this installation. Open that version to update its game files.",
        record?.gameRoot,
      );
    }
    let target = isInstalled && !isManual ? receipt?.game.root : record?.gameRoot;
    if (!target && isInstalled) {
      return attention("Choose the intended game folder in ZORV Setup to finish game integration.");
    }
    if (!target) {
      const { root, error } = await options.discover();
      if (error) return attention(error);
      target = root;
    }
    if (!target) return skipped("No existing ZORV game SDK installation was found.");

    // Its disk may come later: another copy of the game must not take its place.
    if (!(await isBl4Root(target))) {
      throw new Error("Choose the original Borderlands 4 game folder in Updates.");
    }
    const gameRoot = await realpath(target);
    if (state?.status === "pending" && state.gameRoot === gameRoot) {
      // It would be told the same again, and others may want the folder.
      const isBusy = await assertGameIdle(gameRoot, machine).then(() => false, isGameBusy);
      if (isBusy) return state;
    }
    try {
      return await folders.update(gameRoot, (write) => bringInStep(gameRoot, write, now));
    } catch (error) {
      if (isGameBusy(error)) return pending(messageOf(error), gameRoot);
      throw error;
    }
  }

  async function bringInStep(
    gameRoot: string,
    write: OpenFolder["write"],
    { receipt, setupEpoch, isInstalled, isManual: manual }: Circumstances,
  ): Promise<LinuxGameUpdateState> {
    // Another copy may have finished meanwhile.
    const record = await records.read();
    const known = record?.gameRoot === gameRoot ? record.managed : undefined;
    if (isOfNewerDesktop(record)) {
      return attention("A newer desktop already manages this game installation.", gameRoot);
    }
    await refuseLinks(gameRoot);
    const plan = await planManaged(shipped, gameRoot);
    const isMissing = plan.installed.sdk === null && !known?.sdk;
    if (isMissing && !isInstalled) {
      return skipped("This game folder has no previously installed ZORV SDK.", gameRoot);
    }
    const manager = await inspectOak2Install(gameRoot, shipped.publisher);
    if (!manager.ok) {
      return attention(
        `${manager.message} Review the SDK Manager in Updates before updating the game mods.`,
        gameRoot,
      );
    }
    const { earlierGameFilesSha256: earlier } = shipped.publisher;
    const foreign = MANAGED.find((file) => {
      const digest = plan.installed[file];
      return digest !== null && ![plan.shipped[file], known?.[file], ...earlier[file]].includes(digest);
    });
    if (foreign) {
      const place = relative(gameRoot, placesIn(gameRoot)[foreign]);
      return attention(
        `ZORV preserved an unrecognized ${place}. Review your file, then use Install / Update SDK Mod.`,
        gameRoot,
      );
    }

    const steps = [await planSpawningMod(shipped, gameRoot), ...plan.steps];
    const next = { schema: 1, gameRoot, version, setupEpoch, manual } as const;
    if (steps.some(({ changes }) => changes.length)) {
      if (isMissing) return attention("Finish the initial game installation in ZORV Setup.", gameRoot);
      // Whatever is cut off now still knows its own files the next time.
      const isNoted = record?.pending && record.version === version && record.gameRoot === gameRoot;
      const managed = (plan.installed.sdk === null && known) || plan.installed;
      if (!isNoted) await records.write({ ...next, managed, pending: true });
      await write(...steps);
    }
    const settled: GameUpdateRecord = { ...next, managed: plan.shipped, pending: false };
    if (!isDeepStrictEqual(settled, await records.read())) await records.write(settled);
    inStep = gameRoot;
    if (await isUntold(gameRoot)) await letGameLoadSdk(gameRoot, write);
    // The set-up can do no more for a game of another launcher, whose Windows the player configures himself.
    const isOpen = receipt?.game.state === "pending" && detectStoreKind(gameRoot) === "steam";
    // What the set-up has put into the game's Windows goes with that.
    if (isInstalled && (isOpen || (await lacksRuntime(gameRoot)))) {
      return attention(
        "The game mod files match this desktop. Open ZORV Setup to finish the pending game configuration.",
        gameRoot,
      );
    }
    return current(
      "The installed game components match this desktop. Start Borderlands 4 normally to use them.",
      gameRoot,
    );
  }

  /** Whatever fails is for the player to see: nobody else is there. */
  async function reported(
    work: () => Promise<LinuxGameUpdateState>,
    isRetry = false,
  ): Promise<LinuxGameUpdateState> {
    const next = await work().catch((error) =>
      attention(`${messageOf(error)} Open Updates to check the game integration.`),
    );
    // After an installation, also the same is told again: what was read of the game's files before is outdated.
    if (next !== state && !(isRetry && isDeepStrictEqual(next, state))) {
      state = next;
      options.onState(next);
    }
    return next;
  }

  const mayHaveMoreToDo = async (): Promise<boolean> =>
    state?.status === "pending" || (await isUntold(inStep).catch(() => false));

  async function run({ retry = false } = {}): Promise<LinuxGameUpdateState | null> {
    if (retry && !(await mayHaveMoreToDo())) return state;
    running ??= reported(pass, retry).finally(() => {
      running = undefined;
    });
    return running;
  }

  return {
    run,
    /** The player has had this game made ready himself, so that it is the one to look after. */
    async recordExplicitInstall(gameRoot: string): Promise<LinuxGameUpdateState | null> {
      await running;
      try {
        await records.write({
          schema: 1,
          version,
          manual: true,
          pending: false,
          gameRoot: await realpath(gameRoot),
          managed: await shippedIdentities(shipped),
          setupEpoch: (await options.receipt())?.installedAt ?? null,
        });
      } catch (error) {
        return reported(() => Promise.reject(error));
      }
      return run();
    },
  };
}

const isGameBusy = (error: unknown): boolean => error instanceof GameBusy;
