/** Reads one large answer of the library: a program of its own, for `runInThread`. */

import { parentPort, workerData } from "node:worker_threads";
import { readLibraryAnswer } from "./library_reply.ts";

parentPort?.postMessage(await readLibraryAnswer(workerData));
