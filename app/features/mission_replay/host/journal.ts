import { stat } from "node:fs/promises";
import { readWholeText } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { setAside } from "../../../host/profile_stores/json_store.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { Phase } from "../shared/phases.ts";
import { isReplayId } from "./replay_id.ts";
import type { ReplayRun } from "./replay_run.ts";

const LARGEST_BYTES = 20 * 1024 * 1024;

const RESTARTED =
  "The desktop restarted during save preparation. Close this run before starting again; any verified backup is retained.";

export type Journal = ReturnType<typeof createJournal>;

/**
 * The current or last run, in memory and in its file. What is in memory has always been written first. One change at a
 * time: the service sees to that.
 */
export function createJournal(file: string, now: () => number) {
  let run: ReplayRun | undefined;
  /** Why the file that is there can't be used. */
  let problem = "";

  async function write(next: ReplayRun): Promise<void> {
    // It may still tell where the last backup lies.
    if (problem) await setAside(file, new Date(now()));
    problem = "";
    await writeFileWhole(file, JSON.stringify(next, null, 2));
    run = next;
  }

  const current = (): ReplayRun => {
    if (!run) throw new Error("No save-backed replay is running.");
    return run;
  };
  const change = (changes: Partial<ReplayRun>) => write({ ...current(), ...changes });
  const enter = (phase: Phase, changes: Partial<ReplayRun> = {}) =>
    change({ phase, since: now(), error: null, ...changes });

  return {
    /** Undefined when there has been none. */
    get run(): ReplayRun | undefined {
      return run;
    },
    get problem(): string {
      return problem;
    },
    current,
    /**
     * What can't be read for a moment is tried again by the next caller. With a file that is no journal this fails
     * once; then there is no run.
     */
    load: madeOnce(async () => {
      if (problem) return;
      const text = await readJournal(file);
      if (text === undefined) return;
      try {
        run = parseJournal(text);
      } catch (error) {
        problem = messageOf(error);
        throw error;
      }
      // Nobody knows how far the edit of the save had come.
      if (run.phase === "locating") await enter("failed", { error: RESTARTED });
    }),
    /** Takes the place of the run before it. */
    write,
    change,
    enter,
    /** For what changes with each look at the game, and need not outlive a restart. */
    tell(error: string | null): void {
      run = { ...current(), error };
    },
  };
}

/** Undefined when there is none; `null` stands for one that is too large to be ours. */
async function readJournal(file: string): Promise<string | null | undefined> {
  try {
    const { size } = await stat(file);
    return size > LARGEST_BYTES ? null : await readWholeText(file);
  } catch (error) {
    if (codeOf(error) === "ENOENT") return undefined;
    throw error;
  }
}

function parseJournal(text: string | null): ReplayRun {
  if (text === null) throw new Error("Replay journal is too large");
  const run = recordOf(JSON.parse(text));
  if (!isReplayId(run.id)) throw new Error("Invalid replay journal identity");
  return run as unknown as ReplayRun;
}
