import { once } from "node:events";
import { parentPort, Worker, workerData } from "node:worker_threads";
import { keepMemoryModest } from "./launch/modest_memory.ts";

/** The program finds `data` as its `workerData`. */
export function startThread(script: string, data: unknown): Worker {
  const thread = new Worker(script, { workerData: data });
  // With each thread, the host's own memory forgets it.
  thread.once("online", keepMemoryModest);
  return thread;
}

/**
 * Gives one job that takes its time to a program in a thread of its own, so that the host goes on answering. The
 * program finds the job in `workerData`, posts its answer, and ends with it; what it throws, this throws.
 */
export async function runInThread<Answer>(script: string, job: unknown, limitMs: number): Promise<Answer> {
  const thread = startThread(script, job);
  try {
    const [answer] = await once(thread, "message", { signal: AbortSignal.timeout(limitMs) });
    return answer;
  } finally {
    void thread.terminate();
  }
}

type Job = (...args: never[]) => unknown;

/** Calls one of several jobs, as if it were done here. */
export type RunJob<Jobs extends Record<keyof Jobs, Job>> = <Name extends keyof Jobs>(
  name: Name,
  ...args: Parameters<Jobs[Name]>
) => Promise<Awaited<ReturnType<Jobs[Name]>>>;

/** `script` is a program that gives the same jobs to `doJob`. */
export const jobsInThreads =
  <Jobs extends Record<keyof Jobs, Job>>(script: string, limitMs: number): RunJob<Jobs> =>
  (name, ...args) =>
    runInThread(script, { name, args }, limitMs);

/** The other side of `jobsInThreads`: does the one job for which this thread was started. */
export async function doJob(jobs: Readonly<Record<string, Job>>): Promise<void> {
  const { name, args } = workerData;
  parentPort?.postMessage(await jobs[name]?.(...(args as never[])));
}
