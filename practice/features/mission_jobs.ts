/** Long work on missions: a job moves one step each time that the page asks for it, and keeps what it has done. */

import { randomUUID } from "node:crypto";
import { isCleaningUp, type MissionJob } from "../../app/features/missions/shared/index.ts";
import type { Action, Feature, Payload } from "../feature.ts";
import type { PartyState } from "./party.ts";

/** Each has its commands, named after it. */
type JobName = "mission" | "mission_objective" | "mission_practice" | "full_progress";

/** What the page gets to read of it. */
export interface SteppedJob extends MissionJob {
  id: string;
  state: string;
  index: number;
  /** Whom it works for. */
  players: string[];
  /** A reply may say more. */
  [field: string]: unknown;
}

const start = () => ({
  mission_jobs: {} as Partial<Record<JobName, SteppedJob>>,
});

export type JobState = PartyState & ReturnType<typeof start>;

const partyOf = ({ players }: PartyState): string[] => players.map(({ name }) => name);

export function acknowledge({ acknowledge_shared_progress: isAllowed }: Payload): void {
  if (isAllowed !== true)
    throw new Error("This changes the progress of the whole lobby, which was not allowed.");
}

export function change(state: JobState, name: JobName, news: Partial<SteppedJob>): SteppedJob {
  const job = { ...state.mission_jobs[name], ...news } as SteppedJob;
  state.mission_jobs[name] = job;
  return job;
}

/** It waits for somebody to move it on, or to close it. */
export const isOpen = ({ mission_jobs }: JobState, name: JobName): boolean =>
  ["running", "stopped", "uncertain", "interrupted"].includes(mission_jobs[name]?.state ?? "");

/** While such a job goes on, they can't move by themselves. */
const movesPlayers = (name: JobName): boolean => name === "mission" || name === "mission_objective";

export function begin(state: JobState, name: JobName, job: Partial<SteppedJob>): SteppedJob {
  const going = Object.values(state.mission_jobs).find(({ state }) => state === "running");
  if (going) throw new Error("Another run is still going. Stop it first.");
  delete state.mission_jobs[name];
  return change(state, name, {
    id: randomUUID(),
    ok: true,
    state: "running",
    index: 0,
    players: partyOf(state),
    ...(movesPlayers(name) && { completion_context: { placement: {} } }),
    ...job,
  });
}

export function heldJob({ mission_jobs }: JobState, name: JobName, { job_id }: Payload): SteppedJob {
  const job = mission_jobs[name];
  if (!job || job.id !== job_id) throw new Error("The game knows no such run.");
  return job;
}

export const end = (message: string): Partial<SteppedJob> => ({
  state: "completed",
  message,
  completion_context: {},
});

/** One that was stopped, or does not know how far it is, goes on for the party as it is now. */
export function takeUp(state: JobState, name: JobName, payload: Payload): SteppedJob {
  const job = heldJob(state, name, payload);
  if (job.state !== "stopped" && job.state !== "uncertain") throw new Error("This run can't go on.");
  return change(state, name, {
    ok: true,
    state: "running",
    players: partyOf(state),
    message: "The run goes on.",
  });
}

/** What a job can do of itself; `advance` is its next step. */
export function jobActions<State extends JobState>(
  name: JobName,
  advance: (state: State, job: SteppedJob) => Partial<SteppedJob>,
): Record<string, Action<State>> {
  const isSameParty = (state: State, { players }: SteppedJob) => String(players) === String(partyOf(state));
  return {
    [`${name}_status`]: ({ mission_jobs }) => mission_jobs[name] ?? { state: "idle" },

    [`${name}_step`](state, payload) {
      const job = heldJob(state, name, payload);
      if (job.state !== "running") return job;
      if (isCleaningUp(job)) {
        const message = "Stopped. Everybody can move again.";
        return change(state, name, { state: "stopped", message, completion_context: {} });
      }
      if (!isSameParty(state, job)) {
        const message = "The party has changed, so nobody knows who has the last step.";
        return change(state, name, { ok: false, state: "uncertain", message });
      }
      return change(state, name, advance(state, job));
    },

    [`${name}_cancel`](state, payload) {
      const job = heldJob(state, name, payload);
      const holdsPlayers = Boolean(job.completion_context?.placement);
      if (job.state !== "running" && !holdsPlayers) return job;
      if (!holdsPlayers)
        return change(state, name, { state: "stopped", message: "Stopped. What was done stays." });
      return change(state, name, {
        ok: false,
        state: "running",
        message: "Everybody gets back to where he stood.",
        completion_context: { placement: { stop_state: "returning" } },
      });
    },
  };
}

/** Repairs a run that has halted, or closes its record. */
export const recoverAction =
  (name: JobName): Action<JobState> =>
  (state, payload) => {
    acknowledge(payload);
    if (payload.mode === "continue") return takeUp(state, name, payload);
    const job = heldJob(state, name, payload);
    if (job.state === "running") throw new Error("The run is still going. Stop it first.");
    const message = "The run is closed. What it has done stays.";
    return change(state, name, { ok: true, state: "closed", closed: true, message, completion_context: {} });
  };

export const missionJobs = { start, actions: {} } satisfies Feature<JobState>;
