import { lastOutput, MAX_OUTPUT_BYTES } from "./process_output.ts";
import { killPython, type PythonProcesses } from "./python_processes.ts";

/** How long a program that the snippet left running may hold our end of its output open. */
const LEFT_OPEN_MS = 200;

/** What `py` ends with when it finds no Python, whose removal leaves it behind, and what Windows' pointer to its shop does. */
const NO_PYTHON = [103, 9009];

/** Where Python is missing, a program of its name may still be there. On a Mac it offers to install tools. */
export const isMissingPython = (exitCode: number | null, errorOutput: string): boolean =>
  NO_PYTHON.includes(exitCode ?? 0) || /Microsoft Store|^xcode-select:/im.test(errorOutput);

/** Why an interpreter has ended too early. */
export const endOfPython = (message: string, exitCode: number | null, errorOutput: string): Error =>
  Object.assign(new Error(message), isMissingPython(exitCode, errorOutput) && { code: "ENOENT" });

/** Runs a snippet in an interpreter of its own; gives what it printed. */
export function runPythonSnippet(
  processes: PythonProcesses,
  interpreter: string,
  code: string,
  input = "",
  timeoutMs = 15_000,
): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = processes.start(interpreter, code);
    const errorOutput = lastOutput(child.stderr);
    const output: Buffer[] = [];
    let outputBytes = 0;
    child.stdout.on("data", (chunk: Buffer) => {
      output.push(chunk);
      outputBytes += chunk.length;
      if (outputBytes > MAX_OUTPUT_BYTES) killPython(child);
    });

    const limit = setTimeout(() => {
      killPython(child);
      reject(new Error(`Timed out running helper with ${interpreter}. ${errorOutput()}`.trim()));
    }, timeoutMs);
    child.once("error", reject);
    child.once("exit", () => {
      // After the timers comes what is still in the pipes, and only then this.
      setTimeout(() => setImmediate(killPython, child), LEFT_OPEN_MS).unref();
    });
    child.once("close", (code, signal) => {
      clearTimeout(limit);
      if (outputBytes > MAX_OUTPUT_BYTES) reject(new Error("Python helper stdout exceeded its 8MB cap."));
      else if (code === 0) resolve(Buffer.concat(output).toString().trim());
      else
        reject(
          endOfPython(errorOutput() || `Helper exited with code ${code ?? signal}`, code, errorOutput()),
        );
    });

    // A snippet need not read what it is given.
    child.stdin.on("error", () => {});
    child.stdin.end(input);
  });
}
