/**
 * The saves that replays and restores have replaced, of all runs. Each lies in the folder of its run, beside a record of
 * where it belongs: the player can go back to any of them, whatever the last run was.
 */

import { existsSync } from "node:fs";
import { basename, join } from "node:path";
import { namesIn } from "../../../host/files/entries.ts";
import { readWhole, readWholeText } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { ReplayBackup } from "../shared/save_replay.ts";
import { isReplayId } from "./replay_id.ts";

export interface KeptSave {
  /** Its folder, and its file there. */
  run: string;
  name: string;
  /** What was to be replayed; empty for a save that a restore has replaced. */
  mission: string;
  /** In milliseconds. */
  keptAt: number;
  /** The character, and where his save belongs. */
  guid: string;
  file: string;
  account: string;
  /** SHA-256. */
  hash: string;
}

const RECORD = ".json";

const idOf = ({ run, name }: KeptSave): string => `${run}/${name}`;

const summaryOf = (save: KeptSave): ReplayBackup => ({
  id: idOf(save),
  mission: save.mission,
  created: new Date(save.keptAt).toISOString(),
  saveName: basename(save.file),
});

export type KeptSaves = ReturnType<typeof createKeptSaves>;

/** `runs` holds a folder for each run. */
export function createKeptSaves(runs: string) {
  /** The newest first. */
  let saves: readonly KeptSave[] = [];

  function take(save: KeptSave): void {
    const others = saves.filter((other) => idOf(other) !== idOf(save));
    saves = [save, ...others].sort((one, other) => other.keptAt - one.keptAt);
  }

  async function takeRecord(run: string, name: string): Promise<void> {
    const record = recordOf(JSON.parse(await readWholeText(join(runs, run, name + RECORD))));
    const keptAt = numberOf(record.keptAt) ?? 0;
    const [mission, guid, file, account, hash] = ["mission", "guid", "file", "account", "hash"].map((field) =>
      textOf(record[field]),
    );
    if (guid && file && account && hash)
      take({ run, name, mission: mission ?? "", keptAt, guid, file, account, hash });
  }

  return {
    /** In a run's folder: whole or not at all, and never in the place of another copy. */
    async copy(run: string, name: string, bytes: Uint8Array, complaint: string): Promise<void> {
      const path = join(runs, run, name);
      const lastLook = async () => {
        if (existsSync(path)) throw new Error(complaint);
      };
      await writeFileWhole(path, bytes, { lastLook, isBackup: true });
      if (!(await readWhole(path)).equals(bytes)) throw new Error(complaint);
    },

    /** Of a copy that is there: from now on it can be chosen. */
    async note(save: KeptSave): Promise<void> {
      take(save);
      await writeFileWhole(join(runs, save.run, save.name + RECORD), JSON.stringify(save, null, 2));
    },

    load: madeOnce(async () => {
      for (const run of (await namesIn(runs)).filter(isReplayId)) {
        const records = (await namesIn(join(runs, run))).filter((name) => name.endsWith(RECORD));
        for (const name of records) {
          // One that somebody has spoiled hides none of the others.
          await takeRecord(run, name.slice(0, -RECORD.length)).catch(() => {});
        }
      }
    }),

    read: ({ run, name }: KeptSave): Promise<Uint8Array> => readWhole(join(runs, run, name)),

    find: (id: string): KeptSave | undefined => saves.find((save) => idOf(save) === id),

    has: (save: KeptSave): boolean => saves.some((other) => idOf(other) === idOf(save)),

    list: (): ReplayBackup[] => saves.map(summaryOf),
  };
}
