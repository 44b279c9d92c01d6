import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { killProcessTree, ownProcessTree } from "../../desktop/system/kill_process_tree.ts";
import { isOwnPython } from "./python_candidates.ts";

export type PythonProcess = ChildProcessWithoutNullStreams;

export interface PythonProcesses {
  /** Starts an interpreter on a program that can import the tool modules. */
  start(interpreter: string, program: string, ...flags: string[]): PythonProcess;
  /** Ends them all; none can be started any more. */
  end(): void;
}

/** Whoever has tools of his own puts them there, with what they read: seen from the folder of ours, which they replace. */
export const PUBLISHERS_TOOLS = "../resources/external_app/v22_parts_codes_fixed";

export function createPythonProcesses(toolFolder: string, env: NodeJS.ProcessEnv = {}): PythonProcesses {
  const running = new Set<PythonProcess>();
  let ended = false;

  return {
    start(interpreter, program, ...flags) {
      if (ended) throw new Error("The application is closing.");
      // Where the tools lie has another name in our own one.
      const code = `import os, sys
if sys.version_info < (3, 8): sys.exit("Python %d.%d is too old: this needs 3.8 or newer." % sys.version_info[:2])
sys.path.insert(0, os.getcwd())
if os.path.isdir("${PUBLISHERS_TOOLS}"):
    os.chdir("${PUBLISHERS_TOOLS}")
    sys.path.insert(0, os.getcwd())
${program}`;
      const [command, ...first] = commandOf(interpreter);
      const child = spawn(command, [...first, ...flags, "-c", code], {
        ...ownProcessTree(),
        cwd: toolFolder,
        env: {
          ...process.env,
          ...env,
          // What another program has set for a Python of its own keeps this one from starting.
          PYTHONHOME: undefined,
          PYTHONPATH: undefined,
          // Without UTF-8 mode, names come back garbled under a Windows code page.
          PYTHONUTF8: "1",
          PYTHONDONTWRITEBYTECODE: "1",
        },
      });
      running.add(child);
      for (const end of ["error", "exit"]) child.once(end, () => running.delete(child));
      return child;
    },
    end() {
      ended = true;
      for (const child of running) killPython(child);
    },
  };
}

function commandOf(interpreter: string): [string, ...string[]] {
  if (isOwnPython(interpreter)) return [process.execPath, interpreter];
  // The Windows launcher may have an old Python 2 as its default.
  return interpreter === "py" ? ["py", "-3"] : [interpreter];
}

/** Hears no more from it, and ends it if it still runs. */
export function killPython(child: PythonProcess): void {
  child.stdout.destroy();
  child.stderr.destroy();
  if (child.exitCode === null && child.signalCode === null) killProcessTree(child.pid);
}
