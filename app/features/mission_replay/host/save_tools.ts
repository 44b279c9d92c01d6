import type { PythonTools } from "../../../host/python/python_tools.ts";
import { runInThread } from "../../../host/thread_job.ts";
import type { SaveTools } from "./save_access.ts";

/** A save to open, or the text of one to make. */
export type CodecJob =
  { save: Uint8Array; yaml?: never; account: string } | { save?: never; yaml: string; account: string };

export interface CodecAnswer {
  save?: Uint8Array;
  yaml?: string;
  /** What is wrong with the save. */
  error?: string;
}

const CODEC_MS = 90_000;

/** `script` is the program of `codec_thread.ts`. */
export function createSaveCodec(script: string): Pick<SaveTools, "decrypt" | "encrypt"> {
  async function run(job: CodecJob): Promise<CodecAnswer> {
    const answer = await runInThread<CodecAnswer>(script, job, CODEC_MS).catch(() => {
      throw new Error("The local save codec failed; the backup is retained.");
    });
    if (answer.error !== undefined) throw new Error(answer.error || "Save codec rejected this file");
    return answer;
  }
  return {
    decrypt: async (save, account) => (await run({ save, account })).yaml ?? "",
    encrypt: async (yaml, account) => (await run({ yaml, account })).save ?? new Uint8Array(),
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
