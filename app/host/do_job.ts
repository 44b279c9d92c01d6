import { parentPort, workerData } from "node:worker_threads";

/** The other side of `jobsInThreads`: does the one job for which this thread was started. */
export async function doJob(jobs: Readonly<Record<string, (...args: never[]) => unknown>>): Promise<void> {
  const { name, args } = workerData;
  parentPort?.postMessage(await jobs[name]?.(...(args as never[])));
}
