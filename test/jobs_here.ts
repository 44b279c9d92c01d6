import type { RunJob } from "../app/host/thread_job.ts";

/** Does the jobs of `jobsInThreads` without the threads. */
export const jobsHere =
  <Jobs extends Record<keyof Jobs, (...args: never[]) => unknown>>(jobs: Jobs): RunJob<Jobs> =>
  async (name, ...args) =>
    (await jobs[name](...args)) as never;
