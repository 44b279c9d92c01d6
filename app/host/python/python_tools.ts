import { messageOf } from "../../shared/errors.ts";
import { createJobQueue } from "../../shared/job_queue.ts";
import type { Installation } from "../launch/product_identity.ts";
import { MOST_WAITING, PersistentPythonWorker } from "./persistent_python_worker.ts";
import { pythonCandidates, withFirst } from "./python_candidates.ts";
import { createPythonProcesses } from "./python_processes.ts";
import { runPythonSnippet } from "./run_python_snippet.ts";

export interface PythonFailure {
  ok: false;
  /** What became of each attempt, one a line. */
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
  /** Starts the interpreter that waits for snippets, for a player who may soon need it. */
  prepare(): void;
  /** For the quit: ends every interpreter; what still runs fails at once, and so does all that comes later. */
  stop(): void;
}

interface PythonToolsOptions extends Installation {
  toolFolder: string;
  /** The script of the interpreter that stands in where none is installed. */
  ownPython?: string;
}

/** Starts nothing before it is asked to. */
export function createPythonTools({
  toolFolder,
  ownPython,
  ...installation
}: PythonToolsOptions): PythonTools {
  const processes = createPythonProcesses(toolFolder);
  const candidates = () => pythonCandidates(installation);
  let worker: PersistentPythonWorker | undefined;
  const externalPythonWorker = () => {
    worker ??= new PersistentPythonWorker(processes, [...candidates(), ...(ownPython ? [ownPython] : [])]);
    return worker;
  };

  async function runJson<Reply>(
    code: string,
    input = "",
    timeoutMs = 15_000,
  ): Promise<Reply | PythonFailure> {
    const read = (output: string): Reply => JSON.parse(output || "{}");
    const runAlone = async (interpreter: string): Promise<Reply> =>
      read(await runPythonSnippet(processes, interpreter, code, input, timeoutMs));
    try {
      return read(await externalPythonWorker().run(code, input, timeoutMs));
    } catch (error) {
      const problem = `persistent worker: ${messageOf(error)}`;
      // Not in our own one: each would take 180 MB beside the game.
      return withFirst(candidates(), runAlone).catch(
        (error): PythonFailure => ({ ok: false, message: `${problem}\n${messageOf(error)}` }),
      );
    }
  }

  // Each call that the worker has no room for would start an interpreter of its own, hundreds of them beside the game.
  const inTurn = createJobQueue(MOST_WAITING);

  return {
    runExternalPythonJson: (code, input, timeoutMs) => inTurn(() => runJson(code, input, timeoutMs)),
    // It takes a turn as well: the worker has room for no more.
    prepare: () =>
      void inTurn(() => externalPythonWorker().run("import external_serial_tools")).catch(() => {}),
    stop: processes.end,
  };
}
