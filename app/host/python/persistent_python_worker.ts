import { recordOf } from "../../shared/loose_values.ts";
import { createLineReader, lastOutput, MAX_OUTPUT_BYTES } from "./process_output.ts";
import { isOwnPython, withFirst } from "./python_candidates.ts";
import { killPython, type PythonProcess, type PythonProcesses } from "./python_processes.ts";
import { endOfPython } from "./run_python_snippet.ts";

const READY_MS = 6000;
/** Nothing comes after our own one, which takes seconds on a busy machine. */
const OWN_READY_MS = 60_000;
const IDLE_MS = 5 * 60_000;
export const MOST_WAITING = 100;

/** A reply is longer than the output that it carries. */
const MAX_LINE_BYTES = MAX_OUTPUT_BYTES + 1024 * 1024;

interface PythonWorkerRequest {
  id: number;
  code: string;
  input: string;
}

interface PythonWorkerReply {
  ready?: true;
  id: number | null;
  ok: boolean;
  stdout?: string;
  error?: string;
}

interface Waiting {
  request: PythonWorkerRequest;
  timeoutMs: number;
  resolve(output: string): void;
  reject(error: unknown): void;
}

/**
 * One interpreter that runs snippets in turn and keeps the modules that they import. Whatever becomes of it, the
 * snippet that it runs fails alone; the next one gets a new interpreter.
 */
export class PersistentPythonWorker {
  private child: PythonProcess | undefined;
  private starting = false;
  private current: (Waiting & { limit: NodeJS.Timeout }) | undefined;
  private readonly waiting: Waiting[] = [];
  private lastId = 0;
  private idle: NodeJS.Timeout | undefined;

  constructor(
    private readonly processes: PythonProcesses,
    private readonly candidates: readonly string[],
    private readonly idleMs = IDLE_MS,
  ) {}

  /** What the snippet printed. */
  run(code: string, input = "", timeoutMs = 15_000): Promise<string> {
    return new Promise((resolve, reject) => {
      if (this.waiting.length >= MOST_WAITING) throw new Error("Python helper queue is full.");
      this.waiting.push({ request: { id: ++this.lastId, code, input }, timeoutMs, resolve, reject });
      this._drain();
    });
  }

  private async _start(): Promise<void> {
    this.starting = true;
    try {
      await withFirst(this.candidates, (candidate) => this._spawn(candidate));
    } catch (error) {
      this.waiting.shift()?.reject(error);
    }
    this.starting = false;
    this._drain();
  }

  /** Settles when the interpreter is ready for the first snippet. */
  private _spawn(candidate: string): Promise<void> {
    return new Promise((resolve, reject) => {
      const child = this.processes.start(candidate, "import worker_loop\nworker_loop.serve()", "-u");
      const errorOutput = lastOutput(child.stderr);
      const fail = (error: Error): void => {
        clearTimeout(limit);
        reject(error);
        if (this.child === child) this._failWorker(error);
      };
      const limit = setTimeout(
        () => fail(new Error(`Timed out starting Python worker. ${errorOutput()}`.trim())),
        isOwnPython(candidate) ? OWN_READY_MS : READY_MS,
      );

      const read = (line: string): void => {
        const reply = parseReply(line);
        if (!reply) fail(new Error("Python worker returned invalid framed JSON."));
        else if (!reply.ready) this._handleMessage(reply);
        else {
          clearTimeout(limit);
          resolve();
        }
      };
      const overflow = () => fail(new Error("Python worker stdout exceeded its 8MB cap."));
      child.stdout.on("data", createLineReader(read, overflow, MAX_LINE_BYTES));

      child.once("error", fail);
      child.stdin.on("error", fail);
      child.once("exit", (code, signal) =>
        fail(endOfPython(`Python worker exited (${code ?? signal ?? "unknown"}).`, code, errorOutput())),
      );
      this.child = child;
    });
  }

  private _drain(): void {
    if (this.current || this.starting || !this.waiting.length) return;
    if (!this.child) return void this._start();
    const next = this.waiting.shift() as Waiting;
    const timedOut = () =>
      this._failWorker(new Error(`Timed out running persistent Python helper after ${next.timeoutMs}ms.`));
    this.current = { ...next, limit: setTimeout(timedOut, next.timeoutMs) };
    this.child.stdin.write(`${JSON.stringify(next.request)}\n`);
  }

  private _handleMessage({ id, ok, stdout, error }: Partial<PythonWorkerReply>): void {
    if (!this.current || id !== this.current.request.id) return;
    const { limit, resolve, reject } = this.current;
    clearTimeout(limit);
    this.current = undefined;
    if (ok) resolve((stdout ?? "").trim());
    else reject(new Error(error || "Python worker request failed."));
    this._scheduleIdleStop();
    this._drain();
  }

  private _failWorker(error: Error): void {
    this._killChild();
    clearTimeout(this.current?.limit);
    this.current?.reject(error);
    this.current = undefined;
    this._drain();
  }

  private _scheduleIdleStop(): void {
    clearTimeout(this.idle);
    this.idle = setTimeout(() => {
      if (!this.current && !this.waiting.length) this.stop();
    }, this.idleMs).unref();
  }

  private _killChild(): void {
    if (this.child) killPython(this.child);
    this.child = undefined;
  }

  /** Only the interpreter stops: those who wait get a new one. */
  stop(): void {
    clearTimeout(this.idle);
    this._killChild();
  }
}

function parseReply(line: string): Partial<PythonWorkerReply> | undefined {
  try {
    return recordOf<PythonWorkerReply>(JSON.parse(line));
  } catch {
    return undefined;
  }
}
