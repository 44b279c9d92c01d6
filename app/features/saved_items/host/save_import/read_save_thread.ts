/** The other side of `createSaveReader`: a program of its own, which ends with its one save. */

import { parentPort, workerData } from "node:worker_threads";
import { openSave } from "../../../save_files/host/index.ts";
import { extract } from "./extract.ts";
import type { SaveToRead } from "./read_save.ts";

const { bytes, account }: SaveToRead = workerData;
const text = account ? await openSave(bytes, account) : bytes;
parentPort?.postMessage(extract(new TextDecoder().decode(text)));
