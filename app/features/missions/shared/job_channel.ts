/**
 * How the page follows one job of the game and moves it on. What a command has done when its answer got lost is read
 * from the job's status: nothing is ever sent twice.
 */

import { messageOf } from "../../../shared/errors.ts";
import { type JobKind, mayStep } from "./job_kinds.ts";
import type { MissionJob } from "./mission_job.ts";

/** Sends one command to the game, once. Where the game gave no answer, the reply only says so in its message. */
export type SendToGame = (action: string, payload?: Record<string, unknown>) => Promise<MissionJob>;

export interface Surroundings<Job> {
  send: SendToGame;
  /** Draws what there is to tell of the job. */
  show(job: Job): void;
  wait?: (milliseconds: number) => Promise<unknown>;
}

const STEP_PAUSE_MS = 50;
const READ_PAUSE_MS = 1000;
const MOST_READS = 15;

const WAITING = "Waiting for the game bridge; keeping this run's progress.";
const LOST =
  "Bridge status could not be recovered. This run is retained; use Continue run when the bridge is available.";

export type JobChannel<Job extends MissionJob = MissionJob> = ReturnType<typeof createJobChannel<Job>>;

const sleep = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export function createJobChannel<Job extends MissionJob = MissionJob>(
  kind: JobKind,
  { send, show, wait = sleep }: Surroundings<Job>,
) {
  /** What the game last said of the job; without an id there is none. */
  let job = {} as Job;
  let advancing: Promise<void> | undefined;

  const ask = (action: string, payload?: Record<string, unknown>): Promise<Job> =>
    send(action, payload).catch((error) => ({ message: messageOf(error) })) as Promise<Job>;

  /** False for a reply that says nothing of the job: that one keeps the job that is held, and its controls. */
  function adopt(reply: Job): boolean {
    if (!kind.tellsOfJob(reply)) return false;
    job = reply;
    return true;
  }

  /** What became of a step whose answer got lost; undefined when nobody can tell. */
  async function readBack(id: string | undefined): Promise<Job | undefined> {
    for (let reads = 0; reads < MOST_READS && !channel.isStopped; reads++) {
      show({ ...job, message: WAITING });
      await wait(READ_PAUSE_MS);
      const reply = await ask(kind.status);
      if (reply.id === id) return reply;
      // Another job has taken its place.
      if (reply.id) return undefined;
    }
    return undefined;
  }

  const goesOn = (): boolean => mayStep(kind, job) && !channel.isStopped;

  async function run(): Promise<void> {
    while (goesOn()) {
      await wait(STEP_PAUSE_MS);
      if (!goesOn()) return;
      const before = job;
      const reply = await ask(kind.step, { job_id: before.id });
      const next = reply.id === before.id ? reply : await readBack(before.id);
      // A stop may have been answered meanwhile: that answer is the newer one.
      if (job !== before) continue;
      if (!next) return show({ ...job, message: LOST });
      job = next;
      show(job);
    }
  }

  const channel = {
    get job(): Job {
      return job;
    },
    /** Ends `advance` after the step that is under way. Whoever starts a job, or takes one up again, clears it. */
    isStopped: false,
    adopt,
    /** Moves the job on until it ends, is stopped, or can't be reached. There is one such loop, whoever calls. */
    advance(): Promise<void> {
      advancing ??= run().finally(() => {
        advancing = undefined;
      });
      return advancing;
    },
    /** This page is the one that moves the job on. */
    isAdvancing: (): boolean => advancing !== undefined,
  };
  return channel;
}
