/*
 * Measures the decoding of item codes in two parts. The first sends 200 codes one by one through
 * the host's handler and compares that with a loop inside a single Python program. The second runs
 * the same small script in workers with the Python from dist and with python3, once for a first
 * code and once for a thousand. Each part ends its own processes in a finally block, and the
 * second begins after the first has ended.
 */
import { execFileSync } from "node:child_process";
import { resolve } from "node:path";
import { serialToolsHandlers } from "../../../app/features/serial_tools/host/serial_tools_operations.ts";
import { PersistentPythonWorker } from "../../../app/host/python/persistent_python_worker.ts";
import { createPythonProcesses } from "../../../app/host/python/python_processes.ts";
import { createPythonTools } from "../../../app/host/python/python_tools.ts";
import { type Figures, inTurns, timeOf } from "../figure.ts";
import { ITEM_CODE } from "../items.ts";

/** In one turn. */
const CODES = 200;
const toolFolder = resolve("app/python");

/** Python's own clock, without its start. */
const PLAIN = `import json, sys, time
from external_serial_tools import convert_serial_tool
code = sys.argv[1]
def run():
    start = time.perf_counter()
    for _ in range(${CODES}):
        json.dumps(convert_serial_tool(code), default=str)
    return time.perf_counter() - start
run()
print(1000 * run())`;

export async function* figures(): Figures {
  yield* throughTheHost();
  yield* withoutInstalledPython();
}

async function* throughTheHost(): Figures {
  // One set of tools serves all turns, so it is not made anew for each.
  const tools = createPythonTools({ toolFolder, packaged: false, resources: resolve(".") });
  const { serialToolsConvert } = serialToolsHandlers(tools);
  try {
    const { ours, baseline } = await inTurns(15, {
      ours: () =>
        timeOf(async () => {
          // Each reply is awaited before the next code goes out, so the time holds 200 full round
          // trips.
          for (let turn = 0; turn < CODES; turn++) {
            const { ok, message } = await serialToolsConvert({ sender: { id: 1 } }, ITEM_CODE);
            if (!ok) throw new Error(message);
          }
        }),
      // The program runs its loop twice and prints the second time alone, already in milliseconds,
      // so neither its start nor the first run counts.
      baseline: async () => Number(execFileSync("python3", ["-c", PLAIN, ITEM_CODE], { cwd: toolFolder })),
    });
    const than = "the same within one Python program";
    yield { name: `${CODES} item codes decoded`, ours, baseline, than, aim: 20 };
  } finally {
    tools.stop();
  }
}

/**
 * JSON.stringify puts the code in quotes and escapes it, so that it can stand in the script as a
 * Python string.
 */
const decode = (codes: number): string => `from external_serial_tools import convert_serial_tool
for _ in range(${codes}): convert_serial_tool(${JSON.stringify(ITEM_CODE)})`;

async function* withoutInstalledPython(): Figures {
  const processes = createPythonProcesses(toolFolder);
  const start = (interpreter: string) => new PersistentPythonWorker(processes, [interpreter]);
  const than = "with an installed one";
  const own = resolve("dist/python.js");
  // Each call gets a worker of its own, which is stopped after the clock, so no turn profits from
  // the one before.
  const first = (interpreter: string) => async () => {
    const worker = start(interpreter);
    const time = await timeOf(() => worker.run(decode(1)));
    worker.stop();
    return time;
  };
  // Here the worker is made once, outside the returned function, and shared by all turns. It must
  // not be stopped between them.
  const many = (interpreter: string) => {
    const worker = start(interpreter);
    return () => timeOf(() => worker.run(decode(1000)));
  };
  try {
    const begun = await inTurns(5, { ours: first(own), baseline: first("python3") });
    yield { name: "The first item code with our own Python", ...begun, than, aim: 35 };
    const decoded = await inTurns(15, { ours: many(own), baseline: many("python3") });
    yield { name: "1000 item codes decoded with our own Python", ...decoded, than, aim: 3 };
  } finally {
    processes.end();
  }
}
