/** The other side of `createCatalogThreads`: a program of its own, which ends with its one job. */

import { parentPort, workerData } from "node:worker_threads";
import { catalogJobs } from "./catalog_jobs.ts";
import type { CatalogJob } from "./catalog_threads.ts";

const { name, args }: CatalogJob = workerData;
const job: (...args: never[]) => Promise<unknown> = catalogJobs[name];
parentPort?.postMessage(await job(...args));
