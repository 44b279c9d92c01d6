import type { PythonTools } from "../../../host/python/python_tools.ts";
import { runInThread } from "../../../host/thread_job.ts";
import { CODEC_FAILED, SAVE_JOB_MS } from "../../save_files/host/index.ts";
import type { SaveTools } from "./save_access.ts";

/** A save to open, or with a text the one to make from it. */
export interface CodecJob {
  save: Uint8Array;
  yaml?: string;
  account: string;
}

export interface CodecAnswer {
  save?: Uint8Array;
  yaml?: string;
  /** What is wrong with the save. */
  error?: string;
}

/** `script` is the program of `codec_thread.ts`. */
export function createSaveCodec(script: string): Pick<SaveTools, "decrypt" | "encrypt"> {
  async function run(job: CodecJob): Promise<CodecAnswer> {
    const answer = await runInThread<CodecAnswer>(script, job, SAVE_JOB_MS).catch(() => {
      throw new Error(CODEC_FAILED);
    });
    if (answer.error !== undefined) throw new Error(answer.error);
    return answer;
  }
  return {
    decrypt: async (save, account) => (await run({ save, account })).yaml ?? "",
    encrypt: async (yaml, account, save) => (await run({ save, yaml, account })).save ?? new Uint8Array(),
  };
}

const HELPER_MS = 30_000;
const ASK = `import json, sys
from mission_save_replay import dispatch
print(json.dumps(dispatch(json.load(sys.stdin))))`;

/** Reads and changes the text of a save. */
export const createSaveHelper =
  ({ runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">): SaveTools["helper"] =>
  (request) =>
    runExternalPythonJson(ASK, JSON.stringify(request), HELPER_MS);
