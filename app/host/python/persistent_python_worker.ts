import { recordOf } from "../../shared/loose_values.ts";
import { createLineReader, lastOutput, MAX_OUTPUT_BYTES } from "./process_output.ts";
import { isOwnPython, withFirst } from "./python_candidates.ts";
import { killPython, type PythonProcess, type PythonProcesses } from "./python_processes.ts";
import { endOfPython } from "./run_python_snippet.ts";

const READY_MS = 6000;
/** Nothing comes after our own one, which takes seconds on a busy machine. */
const OWN_READY_MS = 60_000;
const IDLE_MS = 5 * 60_000;
/** Also on a busy machine, what players ask for takes a second or two. */
const PATIENCE_MS = 6000;
/** Our own one takes 180 MB, beside the game. */
const MOST_AT_ONCE = 4;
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

interface Running extends Waiting {
  timers: NodeJS.Timeout[];
}

/**
 * One interpreter that runs snippets in turn and keeps the modules that they import. Whatever becomes of it, the
 * snippet that it runs fails alone; the next one gets a new interpreter. So does one that takes long, and all behind it:
 * nobody can tell whether an interpreter hangs or is slow, so the old one goes on, and the first outcome counts.
 */
export class PersistentPythonWorker {
  private child: PythonProcess | undefined;
  private starting = false;
  /** As no other one starts, whoever waits needs one of those that are slow. */
  private isAlone = false;
  private readonly running = new Map<PythonProcess, Running>();
  private waiting: Waiting[] = [];
  private lastId = 0;
  private idle: NodeJS.Timeout | undefined;

  constructor(
    private readonly processes: PythonProcesses,
    private readonly candidates: readonly string[],
    private readonly idleMs = IDLE_MS,
    private readonly patienceMs = PATIENCE_MS,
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
      const ready = await withFirst(this.candidates, (candidate) => this._spawn(candidate));
      // The slow one has answered meanwhile, and goes on.
      if (this.child) this._end(ready);
      else this.child = ready;
    } catch (error) {
      if (this.running.size) this.isAlone = !this.child;
      else this.waiting.shift()?.reject(error);
    }
    this.starting = false;
    // Whoever it was started for may have given up.
    this._scheduleIdleStop();
    this._drain();
  }

  /** The interpreter, once it is ready for the first snippet. */
  private _spawn(candidate: string): Promise<PythonProcess> {
    return new Promise((resolve, reject) => {
      const child = this.processes.start(candidate, "from own_tools.worker_loop import serve\nserve()", "-u");
      const errorOutput = lastOutput(child.stderr);
      const fail = (error: Error): void => {
        clearTimeout(limit);
        reject(error);
        this._fail(child, error);
      };
      const limit = setTimeout(
        () => fail(new Error(`Timed out starting Python worker. ${errorOutput()}`.trim())),
        isOwnPython(candidate) ? OWN_READY_MS : READY_MS,
      );

      const read = (line: string): void => {
        const reply = parseReply(line);
        if (!reply) fail(new Error("Python worker returned invalid framed JSON."));
        else if (!reply.ready) this._handleMessage(child, reply);
        else {
          clearTimeout(limit);
          resolve(child);
        }
      };
      const overflow = () => fail(new Error("Python worker stdout exceeded its 8MB cap."));
      child.stdout.on("data", createLineReader(read, overflow, MAX_LINE_BYTES));

      child.once("error", fail);
      child.stdin.on("error", fail);
      child.once("exit", (code, signal) =>
        fail(endOfPython(`Python worker exited (${code ?? signal ?? "unknown"}).`, code, errorOutput())),
      );
    });
  }

  private _drain(): void {
    const { child } = this;
    if (!this.waiting.length || (child && this.running.has(child))) return;
    if (!child) {
      if (!this.starting && !this.isAlone && this.running.size < MOST_AT_ONCE) void this._start();
      return;
    }
    const next = this.waiting.shift() as Waiting;
    const timedOut = () =>
      this._fail(child, new Error(`Timed out running persistent Python helper after ${next.timeoutMs}ms.`));
    const timers = [
      setTimeout(timedOut, next.timeoutMs),
      setTimeout(() => this._replace(child), this.patienceMs),
    ];
    this.running.set(child, { ...next, timers });
    child.stdin.write(`${JSON.stringify(next.request)}\n`);
  }

  private _replace(child: PythonProcess): void {
    this.child = undefined;
    const slow = this.running.get(child) as Running;
    if (this._interpretersOf(slow).length === 1) this.waiting.unshift(slow);
    this._drain();
  }

  private _interpretersOf({ request }: Waiting): PythonProcess[] {
    return [...this.running].filter(([, other]) => other.request === request).map(([child]) => child);
  }

  private _handleMessage(child: PythonProcess, { id, ok, stdout, error }: Partial<PythonWorkerReply>): void {
    const current = this.running.get(child);
    if (!current || id !== current.request.id) return;
    if (ok) current.resolve((stdout ?? "").trim());
    else current.reject(new Error(error || "Python worker request failed."));
    this._settle(current, child);
    this._scheduleIdleStop();
    this._drain();
  }

  private _fail(child: PythonProcess, error: Error): void {
    const current = this.running.get(child);
    current?.reject(error);
    if (current) this._settle(current);
    this._end(child);
    this._drain();
  }

  /** Whoever else is at it need not go on. */
  private _settle(done: Waiting, by?: PythonProcess): void {
    this.waiting = this.waiting.filter(({ request }) => request !== done.request);
    for (const child of this._interpretersOf(done)) {
      for (const timer of this.running.get(child)?.timers ?? []) clearTimeout(timer);
      this.running.delete(child);
      if (child !== by) this._end(child);
    }
    this.isAlone = false;
    this.child ??= by;
    if (by && this.child !== by) this._end(by);
  }

  private _scheduleIdleStop(): void {
    clearTimeout(this.idle);
    this.idle = setTimeout(() => {
      if (!this.running.size && !this.waiting.length) this.stop();
    }, this.idleMs).unref();
  }

  private _end(child: PythonProcess): void {
    killPython(child);
    if (this.child === child) this.child = undefined;
  }

  /** Only the interpreter stops: those who wait get a new one. */
  stop(): void {
    clearTimeout(this.idle);
    if (this.child) this._end(this.child);
  }
}

function parseReply(line: string): Partial<PythonWorkerReply> | undefined {
  try {
    return recordOf<PythonWorkerReply>(JSON.parse(line));
  } catch {
    return undefined;
  }
}
