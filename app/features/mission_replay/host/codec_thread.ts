/** The other side of `createSaveCodec`: a program of its own, which ends with its one save. */

import { parentPort, workerData } from "node:worker_threads";
import { messageOf } from "../../../shared/errors.ts";
import { CodecError, makeSave, openSave } from "../../save_files/host/index.ts";
import type { CodecAnswer, CodecJob } from "./save_tools.ts";

async function run({ save, yaml, account }: CodecJob): Promise<CodecAnswer> {
  try {
    if (yaml !== undefined) return { save: await makeSave(yaml, account, save) };
    const text = await openSave(save, account);
    return { yaml: new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(text) };
  } catch (error) {
    return { error: error instanceof CodecError ? error.inReplay : messageOf(error) };
  }
}

parentPort?.postMessage(await run(workerData));
