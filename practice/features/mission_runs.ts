/*
 * Runs a list of missions as one job that handles an entry with each step. The start action fixes
 * the phase, and the step action goes by it: entries are either completed or set back to their
 * beginning. What is left travels in the job itself as pending, while progress is kept in the
 * mission state. A reset of all progress takes no steps and is ended as it begins.
 */
import type { MissionEntry } from "../../app/features/missions/shared/index.ts";
import type { Feature } from "../feature.ts";
import { knownMissions } from "./mission_data.ts";
import {
  acknowledge,
  begin,
  end,
  type JobState,
  jobActions,
  recoverAction,
  type SteppedJob,
  takeUp,
} from "./mission_jobs.ts";
import {
  complete,
  entriesNamed,
  isCompleted,
  type MissionState,
  playAllAgain,
  playersWithout,
  playFrom,
} from "./missions.ts";
import { playersIn } from "./party.ts";

type State = JobState & MissionState;

const packOf = (name: string): string => knownMissions.find((mission) => mission.name === name)?.pack ?? "";

const isDoable = ({ state }: MissionEntry): boolean => state !== "locked" && state !== "unavailable";

/** One mission with each step; what is locked may open as others get done. */
function completeNext(state: State, { pending = [], index, deferred = [] }: SteppedJob): Partial<SteppedJob> {
  const names = pending.map(({ name }) => name);
  // Read afresh from the state with each step, since completing one mission can turn another from
  // locked to available.
  const left = entriesNamed(state, names);
  const next = left.find(isDoable);
  if (!next) {
    const done = `${index} ${index === 1 ? "entry is" : "entries are"} completed.`;
    if (!left.length) return { ...end(done), pending: left };
    return { ...end(`${done} Nobody can reach the others now.`), ok: false, state: "stopped", pending: left };
  }
  const rest = left.filter((entry) => entry !== next);
  const pack = packOf(next.name);
  const without = playersWithout(state, pack);
  // What is put off leaves pending but does not raise the index: of 10 entries with one put off
  // and the others done, the run ends at index 9.
  if (without.length) {
    const delayed = { title: next.title ?? "", reason: `Needs "${pack}".`, blocking_players: without };
    return { pending: rest, deferred: [...deferred, delayed], message: `"${next.title}" is put off.` };
  }
  complete(state, next.name);
  return { pending: rest, index: index + 1, message: `"${next.title}" is completed.` };
}

function reopenNext(
  state: State,
  { pending: [next, ...pending] = [], index }: SteppedJob,
): Partial<SteppedJob> {
  if (!next) return end(`${index} ${index === 1 ? "mission" : "missions"} can be played again.`);
  // Each call also makes its mission the current one, so the last of the list ends up tracked.
  playFrom(state, next.name, 0);
  return { pending, index: index + 1, message: `"${next.title}" can be played again.` };
}

export const missionRuns = {
  actions: {
    mission_start(state, payload) {
      acknowledge(payload);
      const [accepting] = playersIn(state, payload.target_scope, payload.target_player);
      if (payload.mode === "reset_completed") {
        // Counted before playAllAgain, which clears the progress that isCompleted reads.
        const count = knownMissions.filter(({ name }) => isCompleted(state, name)).length;
        playAllAgain(state);
        const message = `${count} completed missions can be played again.`;
        return begin(state, "mission", { ...end(message), index: count, total: count });
      }
      // Comes in the order of the known missions, not of the payload; unknown names drop out and
      // repeated ones count once.
      const pending = entriesNamed(state, payload.missions);
      if (!pending.length) throw new Error("No mission is meant.");
      const isReplay = payload.mode === "reopen";
      return begin(state, "mission", {
        phase: isReplay ? "prepare" : "complete",
        operation_scope: isReplay ? "replay" : "missions",
        message: `${accepting?.name} accepts the missions.`,
        pending,
        total: pending.length,
      });
    },

    mission_resume: (state, payload) => takeUp(state, "mission", payload),
    mission_recover: recoverAction("mission"),

    ...jobActions<State>("mission", (state, job) =>
      job.phase === "prepare" ? reopenNext(state, job) : completeNext(state, job),
    ),
  },
} satisfies Feature<State>;
