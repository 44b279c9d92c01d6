/** The program that serves the editor's page and answers it. One runs at a time, from its first use on. */

import { createLineReader, lastOutput, MAX_OUTPUT_BYTES } from "../../../host/python/process_output.ts";
import {
  createPythonProcesses,
  killPython,
  type PythonProcess,
} from "../../../host/python/python_processes.ts";
import { isPointerToShop } from "../../../host/python/run_python_snippet.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import { sharedRun } from "../../../shared/shared_run.ts";

const START_MS = 12_000;
const PROBE = { withinMs: 5000, largest: 16 * 1024 * 1024 };

const PROGRAM = `from tarv_editor_host import start_editor_host, stop_editor_host
try:
    print(start_editor_host(), flush=True)
    # It is closed when the application has gone, however that came.
    sys.stdin.read()
except KeyboardInterrupt:
    pass
finally:
    stop_editor_host()`;

interface EditorProcessOptions {
  toolFolder: string;
  /** Holds the files that ship with the application. */
  resources: string;
  /** The commands that may start Python, the best one first. */
  pythonCandidates(): readonly string[];
}

export interface EditorProcess {
  /** The address of a process that has just answered; fails with what became of each attempt. */
  start(): Promise<string>;
  /** The address of the one that runs; empty when there is none. */
  address(): string;
  /** For the quit: none can be started any more. */
  stop(): void;
}

interface Running {
  child: PythonProcess;
  address: string;
}

export function createEditorProcess({
  toolFolder,
  resources,
  pythonCandidates,
}: EditorProcessOptions): EditorProcess {
  const processes = createPythonProcesses(toolFolder, {
    ZORV_DESKTOP_EXE: process.execPath,
    ZORV_DESKTOP_RESOURCES: resources,
  });
  let running: Running | undefined;

  function startWith(interpreter: string): Promise<Running> {
    return new Promise((resolve, reject) => {
      const child = processes.start(interpreter, PROGRAM);
      const errorOutput = lastOutput(child.stderr);
      const fail = (text: string) => reject(new Error(`${text} ${errorOutput()}`.trim()));
      const limit = setTimeout(() => {
        killPython(child);
        fail(`Timed out starting Tarv editor host with ${interpreter}.`);
      }, START_MS);

      const read = (line: string): void => {
        const [address] = /https?:\/\/127\.0\.0\.1:\d+/.exec(line) ?? [];
        if (!address || running?.child === child) return;
        clearTimeout(limit);
        running = { child, address: `${address}/` };
        resolve(running);
      };
      child.stdout.on(
        "data",
        createLineReader(read, () => killPython(child), MAX_OUTPUT_BYTES),
      );

      child.once("error", (error) => {
        clearTimeout(limit);
        reject(error);
      });
      child.once("exit", () => {
        if (running?.child === child) running = undefined;
      });
      child.once("close", (code, signal) => {
        clearTimeout(limit);
        if (isPointerToShop(code, errorOutput())) {
          return reject(Object.assign(new Error(errorOutput()), { code: "ENOENT" }));
        }
        fail(`Tarv editor host exited (${code || signal || "unknown"}).`);
      });
    });
  }

  function end({ child }: Running): void {
    killPython(child);
    if (running?.child === child) running = undefined;
  }

  async function startOne(): Promise<string> {
    // It may end by itself while it is asked.
    const current = running;
    if (current) {
      if (!(await probe(current.address))) return current.address;
      end(current);
    }
    const failures: string[] = [];
    let isMissing = true;
    for (const interpreter of pythonCandidates()) {
      try {
        const started = await startWith(interpreter);
        const problem = await probe(started.address);
        if (!problem) return started.address;
        end(started);
        throw new Error(`host answered ${problem}`);
      } catch (error) {
        failures.push(`${interpreter}: ${messageOf(error)}`);
        isMissing &&= codeOf(error) === "ENOENT";
      }
    }
    if (isMissing) failures.unshift("This needs Python 3. Install it, then start the application again.");
    throw new Error(failures.join("\n"));
  }

  return {
    start: sharedRun(startOne),
    address: () => running?.address ?? "",
    stop: processes.end,
  };
}

/** Why this is not the editor; empty when it is. */
async function probe(address: string): Promise<string> {
  try {
    const { reply, body } = await askService(address, { headers: { Accept: "text/html" }, ...PROBE });
    const type = reply.headers.get("content-type") ?? "";
    return looksLikeEditorHtml(body.toString(), type) ? "" : `not-html (content-type ${type || "unknown"})`;
  } catch (error) {
    return `unreachable (${messageOf(error)})`;
  }
}

/**
 * Whether a reply is the editor's page. Another program may have taken its port; the phone's gateway, for one, answers
 * with JSON.
 */
export function looksLikeEditorHtml(body: string, contentType: string): boolean {
  const type = contentType.toLowerCase();
  const start = body.replace(/^\uFEFF/, "").trimStart();
  if (type.includes("json") || /^[{[]/.test(start)) return false;
  return type.includes("html") || start.startsWith("<");
}
