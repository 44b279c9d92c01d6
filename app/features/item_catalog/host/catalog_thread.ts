/** What takes its time with catalogs: a program of its own, for `jobsInThreads`. */

import { doJob } from "../../../host/thread_job.ts";
import { catalogJobs } from "./catalog_jobs.ts";

await doJob(catalogJobs);
