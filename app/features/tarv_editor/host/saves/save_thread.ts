/** A program of its own, for `jobsInThreads`. */

import { doJob } from "../../../../host/do_job.ts";
import { saveJobs } from "./save_jobs.ts";

await doJob(saveJobs);
