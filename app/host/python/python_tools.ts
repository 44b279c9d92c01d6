import { codeOf, messageOf } from "../../shared/errors.ts";
import { createJobQueue } from "../../shared/job_queue.ts";
import type { Installation } from "../launch/product_identity.ts";
import { MOST_WAITING, PersistentPythonWorker } from "./persistent_python_worker.ts";
import { pythonCandidates } from "./python_candidates.ts";
import { createPythonProcesses } from "./python_processes.ts";
import { runPythonSnippet } from "./run_python_snippet.ts";

export interface PythonFailure {
  ok: false;
  /** What became of each attempt, one a line; at last what to do, where that is known. */
  message: string;
}

export interface PythonTools {
  /**
   * Runs a snippet that can import the tool modules, and reads the JSON that it prints. It never fails. After a
   * failed attempt the snippet runs again, so it must bear that.
   */
  runExternalPythonJson<Reply>(
    code: string,
    input?: string,
    timeoutMs?: number,
  ): Promise<Reply | PythonFailure>;
  /** The commands that may start Python, the best one first. */
  pythonCandidates(): string[];
  /** For the quit: ends every interpreter; what still runs fails at once, and so does all that comes later. */
  stop(): void;
}

/** Starts nothing before the first snippet. */
export function createPythonTools({
  toolFolder,
  ...installation
}: Installation & { toolFolder: string }): PythonTools {
  const processes = createPythonProcesses(toolFolder);
  const candidates = () => pythonCandidates(installation);
  let worker: PersistentPythonWorker | undefined;
  const externalPythonWorker = () => {
    worker ??= new PersistentPythonWorker(processes, candidates());
    return worker;
  };

  async function runJson<Reply>(
    code: string,
    input = "",
    timeoutMs = 15_000,
  ): Promise<Reply | PythonFailure> {
    const read = (output: string): Reply => JSON.parse(output || "{}");
    const failures: string[] = [];
    try {
      return read(await externalPythonWorker().run(code, input, timeoutMs));
    } catch (error) {
      failures.push(`persistent worker: ${messageOf(error)}`);
    }
    let missing = true;
    for (const interpreter of candidates()) {
      try {
        return read(await runPythonSnippet(processes, interpreter, code, input, timeoutMs));
      } catch (error) {
        failures.push(`${interpreter}: ${messageOf(error)}`);
        missing &&= codeOf(error) === "ENOENT";
      }
    }
    if (missing) failures.unshift("This needs Python 3. Install it, then start the application again.");
    return { ok: false, message: failures.join("\n") };
  }

  // Each call that the worker has no room for would start an interpreter of its own, hundreds of them beside the game.
  const inTurn = createJobQueue(MOST_WAITING);

  return {
    runExternalPythonJson: (code, input, timeoutMs) => inTurn(() => runJson(code, input, timeoutMs)),
    pythonCandidates: candidates,
    stop: processes.end,
  };
}
