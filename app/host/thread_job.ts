import { once } from "node:events";
import { Worker } from "node:worker_threads";

/**
 * Gives one job that takes its time to a program in a thread of its own, so that the host goes on answering. The
 * program finds the job in `workerData`, posts its answer, and ends with it; what it throws, this throws.
 */
export async function runInThread<Answer>(script: string, job: unknown, limitMs: number): Promise<Answer> {
  const thread = new Worker(script, { workerData: job });
  try {
    const [answer] = await once(thread, "message", { signal: AbortSignal.timeout(limitMs) });
    return answer;
  } finally {
    void thread.terminate();
  }
}
