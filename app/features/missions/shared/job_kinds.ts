import { recordOf } from "../../../shared/loose_values.ts";
import type { MissionJob } from "./mission_job.ts";

/** What the game calls the commands for one kind of job, and what sets it apart. */
export interface JobKind {
  step: string;
  status: string;
  cancel: string;
  /** What takes up again one that has come to a halt in one of these states. */
  resume?: { action: string; from: readonly string[] };
  /** The button that takes it up again, unless that is "Continue run". */
  continues?: string;
  /** One that has failed or was stopped still gives the players back their place, step by step. */
  cleansUp?: true;
  /** One that is being moved on may end only with the step after its stop. */
  endsByStep?: true;
  /** Whether a reply says how the job stands. Anything else, such as a lost connection, says nothing of it. */
  tellsOfJob(reply: MissionJob): boolean;
}

const tellsOfJob = ({ id, state }: MissionJob): boolean => state === "idle" || Boolean(id && state);

const FULL_PROGRESS_STATES: readonly unknown[] = [
  "running",
  "stopped",
  "uncertain",
  "interrupted",
  "finished",
  "partial",
  "cancelled",
];

export const jobKinds: Readonly<Record<"mission" | "objective" | "practice" | "fullProgress", JobKind>> = {
  mission: {
    step: "mission_step",
    status: "mission_status",
    cancel: "mission_cancel",
    resume: { action: "mission_resume", from: ["stopped"] },
    cleansUp: true,
    endsByStep: true,
    tellsOfJob,
  },
  objective: {
    step: "mission_objective_step",
    status: "mission_objective_status",
    cancel: "mission_objective_cancel",
    cleansUp: true,
    tellsOfJob,
  },
  /** Gets a mission ready to be played again. */
  practice: {
    step: "mission_practice_step",
    status: "mission_practice_status",
    cancel: "mission_practice_cancel",
    continues: "Continue replay setup",
    tellsOfJob,
  },
  fullProgress: {
    step: "full_progress_step",
    status: "full_progress_status",
    cancel: "full_progress_cancel",
    resume: { action: "full_progress_resume", from: ["stopped", "uncertain"] },
    endsByStep: true,
    tellsOfJob: ({ ok, id, state }) =>
      state === "idle" ? ok === true : Boolean(id) && FULL_PROGRESS_STATES.includes(state),
  },
};

/** The players still have to get back their place or their movement. */
export const isCleaningUp = ({ completion_context: context }: MissionJob): boolean =>
  Boolean(recordOf(recordOf(context).placement).stop_state);

export const mayStep = (kind: JobKind, job: MissionJob): boolean =>
  job.state === "running" && (job.ok === true || (kind.cleansUp === true && isCleaningUp(job)));
