/**
 * How the page follows one job of the game and moves it on. What a command has done when its answer got lost is read
 * from the job's status: nothing is ever sent twice.
 */

import { messageOf } from "../../../shared/errors.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import { isCleaningUp, type JobKind, mayStep } from "./job_kinds.ts";
import type { MissionJob } from "./mission_job.ts";

/** Sends one command to the game, once. Where no answer came, the reply says so in its message, and nothing of a job. */
type SendToGame = (action: string, payload?: Record<string, unknown>) => Promise<MissionJob>;

export interface Surroundings<Job> {
  send: SendToGame;
  /** Draws what there is to tell of the job. */
  show(job: Job): void;
  wait?: (milliseconds: number) => Promise<unknown>;
}

const STEP_PAUSE_MS = 50;
const READ_PAUSE_MS = 1000;
const MOST_READS = 15;

const LOOK_PAUSE_MS = 250;
const MOST_LOOKS = 20;

const WAITING = "Waiting for the game bridge; keeping this run's progress.";
const lostUntil = (button = "Continue run"): string =>
  `Bridge status could not be recovered. This run is retained; use ${button} when the bridge is available.`;

const runsByItself = ({ coordinated, state }: MissionJob): boolean =>
  coordinated !== true && (state === "running" || state === "uncertain");

const sleep = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export function createJobChannel<Job extends MissionJob = MissionJob>(
  kind: JobKind,
  { send, show, wait = sleep }: Surroundings<Job>,
) {
  /** What the game last said of the job; without an id there is none. */
  let job = {} as Job;

  const ask = (action: string, payload?: Record<string, unknown>): Promise<Job> =>
    send(action, payload).catch((error) => ({ message: messageOf(error), unanswered: true })) as Promise<Job>;

  const read = (): Promise<Job> => ask(kind.status);

  /** What a command has told meanwhile is newer than the answer. */
  async function readNewest(): Promise<Job> {
    const before = job;
    const reply = await read();
    return job === before ? reply : job;
  }

  /** False for a reply that says nothing of the job: that one keeps the job that is held, and its controls. */
  function adopt(reply: Job): boolean {
    if (!kind.tellsOfJob(reply)) return false;
    job = reply;
    return true;
  }

  /**
   * What became of a step whose answer got lost; undefined when nobody can tell, or when a stop was answered meanwhile:
   * that has told how the job stands.
   */
  async function readBack(before: Job): Promise<Job | undefined> {
    const { id } = before;
    for (let reads = 0; reads < MOST_READS && !channel.isStopped && job === before; reads++) {
      show({ ...job, message: WAITING, unanswered: true });
      await wait(READ_PAUSE_MS);
      const reply = await read();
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
      const next = reply.id === before.id ? reply : await readBack(before);
      // A stop may have been answered meanwhile: that answer is the newer one.
      if (job !== before) continue;
      if (!next) return show({ ...job, message: lostUntil(kind.continues), unanswered: true });
      job = next;
      show(job);
    }
  }

  const advance = sharedRun(run);

  async function begin(action: string, payload: Record<string, unknown>): Promise<Job | undefined> {
    const reply = await ask(action, payload);
    const status = reply.unanswered ? await read() : reply;
    // Read after a lost answer, the job from before says that nothing has come of it.
    const isNews = !reply.unanswered || status.id !== job.id || status.state !== job.state;
    if (!status.id || !isNews || !adopt(status)) return reply;
    show(job);
    return undefined;
  }

  async function takeUp(lost: string, payload?: Record<string, unknown>): Promise<Job | undefined> {
    const { id } = job;
    const status = await readNewest();
    if (channel.isStopped) return undefined;
    if (status.id !== id || !adopt(status)) return { ok: false, message: lost, unanswered: false } as Job;
    show(job);
    const { resume } = kind;
    if (!resume?.from.includes(job.state ?? "")) return undefined;
    return begin(resume.action, { job_id: id, ...payload });
  }

  async function stop(): Promise<Job | undefined> {
    const isMoved = advance.current() !== undefined;
    channel.isStopped = true;
    const { id } = job;
    const reply = await ask(kind.cancel, { job_id: id });
    const isHeard = reply.id === id;
    const status = isHeard ? reply : await read();
    if (status.id !== id || !adopt(status)) return reply;
    show(job);
    if (job.state !== "running") return undefined;
    if (!isHeard) return reply;
    // It has still to tidy up, or to take the step that ends it.
    const endsByStep = isMoved && kind.endsByStep === true;
    channel.isStopped = !isCleaningUp(job) && !endsByStep;
    return undefined;
  }

  async function watch(): Promise<void> {
    const { id } = job;
    for (let reads = 0; reads < MOST_LOOKS && id && job.id === id && runsByItself(job); reads++) {
      await wait(LOOK_PAUSE_MS);
      if (adopt(await read())) show(job);
    }
  }

  const channel = {
    get job(): Job {
      return job;
    },
    /** Asks how the job stands. Whoever asked decides whether to adopt it. */
    read: readNewest,
    /**
     * Sends what starts a job, or takes one up again. Where the answer got lost, the job's status tells what became of
     * it. Gives the reply, for the player, when no job has come of it.
     */
    begin,
    /**
     * Before the job that is held is moved on: asks whether the game still has it, and takes it up again if it has come
     * to a halt. Gives what to tell the player when it can't go on; that is `lost` where nobody knows how it stands.
     */
    takeUp,
    /** Looks on for a while as a job runs that needs no steps. */
    watch,
    /**
     * Nothing moves the job on from the call on, unless the game says that it needs further steps to end. Gives the
     * reply when the game may not have heard of it.
     */
    stop,
    /**
     * Ends `advance` after the step that is under way. Whoever takes the job up again clears it before he asks anything:
     * the player may stop it while the game has not answered yet.
     */
    isStopped: false,
    adopt,
    /** Moves the job on until it ends, is stopped, or can't be reached. There is one such loop, whoever calls. */
    advance,
  };
  return channel;
}
