import { runInThread } from "../../../host/thread_job.ts";
import type { CatalogJobs } from "./catalog_jobs.ts";

export interface CatalogJob {
  name: keyof CatalogJobs;
  args: never[];
}

/** The jobs of `catalog_jobs.ts`, called from the host. */
export type RunCatalogJob = <Name extends keyof CatalogJobs>(
  name: Name,
  ...args: Parameters<CatalogJobs[Name]>
) => ReturnType<CatalogJobs[Name]>;

const LIMIT_MS = 60_000;

/** `script` is the program of `catalog_thread.ts`. */
export const createCatalogThreads =
  (script: string): RunCatalogJob =>
  (name, ...args) =>
    runInThread(script, { name, args }, LIMIT_MS) as ReturnType<CatalogJobs[typeof name]>;
