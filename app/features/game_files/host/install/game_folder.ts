/**
 * Whoever changes a game's folder is alone in it, and on Linux the game is closed at every write. An installation that is
 * cut off, as by a power failure, leaves a note in the profile: the next start goes on with it.
 */

import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { onceFree, removeFile } from "../../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { withGameIntegrationLock } from "../game_folder_lock.ts";
import type { GameMachine } from "../game_machine.ts";
import { isThere, noteNameOf } from "../game_root.ts";
import { GameBusy, idleCheck } from "../running/game_idle.ts";
import { type Step, writeSteps } from "./file_changes.ts";

export interface OpenFolder {
  wasCutOff: boolean;
  /** Says whether an administrator had to allow it. */
  write(...steps: readonly Step[]): Promise<boolean>;
}

export type GameFolders = ReturnType<typeof createGameFolders>;

export function createGameFolders(machine: GameMachine, profile: string) {
  const stagingFolder = join(profile, "oak2-cache");
  const notes = join(profile, "unfinished-installs");
  const noteOf = (gameRoot: string) => join(notes, noteNameOf(gameRoot));

  /** Only Windows can replace the files of a running game. */
  const whileIdle = (gameRoot: string) =>
    machine.platform === "linux" ? idleCheck(gameRoot, machine) : async () => {};

  /** An earlier installation was cut off here: what there is of it is ours. */
  const wasCutOff = (gameRoot: string) => isThere(noteOf(gameRoot));

  return {
    wasCutOff,

    /** For an installation. */
    open: <Result>(gameRoot: string, work: (folder: OpenFolder) => Promise<Result>): Promise<Result> =>
      withGameIntegrationLock(gameRoot, async () => {
        const beforeWrite = whileIdle(gameRoot);
        await beforeWrite();
        const note = noteOf(gameRoot);
        return work({
          wasCutOff: await wasCutOff(gameRoot),
          async write(...steps) {
            if (steps.some(({ changes }) => changes.length)) await writeFileWhole(note, gameRoot);
            try {
              const elevated = await writeSteps(steps, { machine, stagingFolder, beforeWrite });
              await removeFile(note);
              return elevated;
            } catch (error) {
              // It goes on by itself once the game is closed, and otherwise when the player tries again: what is left of
              // it is still ours then.
              if (!(error instanceof GameBusy)) await onceFree(note, () => writeFile(note, ""));
              throw error;
            }
          },
        });
      }),

    /** For whoever finds out by himself what is left to do, and so needs no note. */
    update: <Result>(
      gameRoot: string,
      work: (write: OpenFolder["write"]) => Promise<Result>,
    ): Promise<Result> =>
      withGameIntegrationLock(gameRoot, () => {
        const circumstances = { machine, stagingFolder, beforeWrite: whileIdle(gameRoot) };
        return work((...steps) => writeSteps(steps, circumstances));
      }),

    /** For settings, which may change while the game runs. */
    change: (gameRoot: string, step: Step): Promise<boolean> =>
      withGameIntegrationLock(gameRoot, () => writeSteps([step], { machine, stagingFolder })),

    /** The games in which an installation was cut off, as far as they are still there. */
    async cutOff(): Promise<string[]> {
      const games: string[] = [];
      for (const note of await readdir(notes).catch(() => [])) {
        const gameRoot = await readFile(join(notes, note), "utf8").catch(() => "");
        if (gameRoot && (await isThere(gameRoot))) games.push(gameRoot);
      }
      return games;
    },
  };
}
