/** A program of its own, for `jobsInThreads`. */

import { doJob } from "../../../../host/thread_job.ts";
import { saveJobs } from "./save_jobs.ts";

await doJob(saveJobs);
