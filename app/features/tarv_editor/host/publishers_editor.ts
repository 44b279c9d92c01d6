/**
 * The publisher's own editor: a Python module that serves a page, where he has put one beside his other tools. One process
 * of it runs at a time, from its first use on.
 */

import { existsSync } from "node:fs";
import { join } from "node:path";
import type { HostCore } from "../../../host/core.ts";
import { createLineReader, lastOutput, MAX_OUTPUT_BYTES } from "../../../host/python/process_output.ts";
import { pythonCandidates, withFirst } from "../../../host/python/python_candidates.ts";
import {
  createPythonProcesses,
  killPython,
  PUBLISHERS_TOOLS,
  type PythonProcess,
} from "../../../host/python/python_processes.ts";
import { endOfPython } from "../../../host/python/run_python_snippet.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { messageOf } from "../../../shared/errors.ts";
import { sharedRun } from "../../../shared/shared_run.ts";

const START_MS = 12_000;
const FIRST_PAGE_MS = 30_000;
/** A large save takes its time to read and to write, and its text is several times as long. */
const ANSWER = { withinMs: 190_000, largest: 256 * 1024 * 1024 };

const PROGRAM = `host = os.dup(0)
# What the editor starts would wait for the same input.
os.dup2(os.open(os.devnull, os.O_RDONLY), 0)
from tarv_editor_host import start_editor_host, stop_editor_host
try:
    print(start_editor_host(), flush=True)
    # It ends when the host has gone, however that came.
    os.read(host, 1)
except KeyboardInterrupt:
    pass
finally:
    stop_editor_host()`;

export type PublishersEditor = ReturnType<typeof createPublishersEditor>;

/** Undefined where there is none. */
export const findPublishersEditor = (core: HostCore): PublishersEditor | undefined =>
  existsSync(join(core.toolFolder, PUBLISHERS_TOOLS, "tarv_editor_host.py"))
    ? createPublishersEditor(core)
    : undefined;

interface Question {
  method: string;
  contentType: string;
  body: string;
}

type Place = Pick<HostCore, "toolFolder" | "appResources" | "packaged" | "resources">;

function createPublishersEditor({ toolFolder, appResources, ...installation }: Place) {
  const processes = createPythonProcesses(toolFolder, {
    ZORV_DESKTOP_EXE: process.execPath,
    ZORV_DESKTOP_RESOURCES: appResources,
  });
  let running: { child: PythonProcess; address: string } | undefined;

  const startWith = (interpreter: string): Promise<string> =>
    new Promise((resolve, reject) => {
      const child = processes.start(interpreter, PROGRAM);
      const errorOutput = lastOutput(child.stderr);
      const limit = setTimeout(() => {
        killPython(child);
        reject(new Error(`Timed out starting Tarv editor host with ${interpreter}. ${errorOutput()}`.trim()));
      }, START_MS);
      const read = (line: string): void => {
        const [address] = /https?:\/\/127\.0\.0\.1:\d+/.exec(line) ?? [];
        if (!address || running?.child === child) return;
        clearTimeout(limit);
        running = { child, address };
        resolve(address);
      };
      child.stdout.on(
        "data",
        createLineReader(read, () => killPython(child), MAX_OUTPUT_BYTES),
      );
      child.once("error", reject);
      child.once("exit", () => {
        if (running?.child === child) running = undefined;
      });
      child.once("close", (code, signal) => {
        clearTimeout(limit);
        const end = `Tarv editor host exited (${code || signal || "unknown"}). ${errorOutput()}`.trim();
        reject(endOfPython(end, code, errorOutput()));
      });
    });

  /** Fails, and ends it, when it does not answer as the editor does. */
  async function expectEditor(address: string, withinMs: number): Promise<string> {
    const problem = await problemOf(address, withinMs);
    if (!problem) return address;
    if (running) killPython(running.child);
    running = undefined;
    throw new Error(`host answered ${problem}`);
  }

  /** The address of one that has just answered; fails with what became of each attempt. */
  const start = sharedRun(async (): Promise<string> => {
    const startAnew = () =>
      withFirst(pythonCandidates(installation), async (python) =>
        expectEditor(await startWith(python), FIRST_PAGE_MS),
      );
    // One that is busy with a save may answer nobody else until then, and is not to be ended.
    return running ? expectEditor(running.address, ANSWER.withinMs).catch(startAnew) : startAnew();
  });

  return {
    start,
    /** Of the address, only the path and the query count. */
    async ask({ pathname, search }: URL, { method, contentType, body }: Question) {
      const { reply, body: answer } = await askService(`${await start()}${pathname}${search}`, {
        method,
        headers: { "Content-Type": contentType },
        ...(method === "POST" && { body }),
        redirect: "error",
        ...ANSWER,
      });
      const type = reply.headers.get("Content-Type") || "application/json";
      return { status: reply.status, contentType: type, body: answer.toString() };
    },
    /** For the quit: none can be started any more. */
    stop: processes.end,
  };
}

/** Why this is not the editor; empty when it is. */
async function problemOf(address: string, withinMs: number): Promise<string> {
  try {
    const asked = { headers: { Accept: "text/html" }, ...ANSWER, withinMs };
    const { reply, body } = await askService(`${address}/`, asked);
    // A server says in HTML as well that it has no such page.
    if (!reply.ok) return `unreachable (HTTP ${reply.status})`;
    const type = reply.headers.get("content-type") ?? "";
    return looksLikeEditorHtml(body.toString(), type) ? "" : `not-html (content-type ${type || "unknown"})`;
  } catch (error) {
    return `unreachable (${messageOf(error)})`;
  }
}

/** Another program may have taken its port; the phone's gateway, for one, answers with JSON. */
function looksLikeEditorHtml(body: string, contentType: string): boolean {
  const type = contentType.toLowerCase();
  const start = body.replace(/^\uFEFF/, "").trimStart();
  if (type.includes("json") || /^[{[]/.test(start)) return false;
  return type.includes("html") || start.startsWith("<");
}
