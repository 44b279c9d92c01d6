/** The other side of `createSaveCodec`: a program of its own, which ends with its one save. */

import { parentPort, workerData } from "node:worker_threads";
import { messageOf } from "../../../shared/errors.ts";
import { decryptSave, encryptSave } from "../../save_files/host/index.ts";
import type { CodecAnswer, CodecJob } from "./save_tools.ts";

function run({ save, yaml, account }: CodecJob): CodecAnswer {
  try {
    return save
      ? {
          yaml: new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(decryptSave(save, account)),
        }
      : { save: encryptSave(yaml, account) };
  } catch (error) {
    return { error: messageOf(error) };
  }
}

parentPort?.postMessage(run(workerData));
