import assert from "node:assert/strict";
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import type { Machine } from "../../desktop/system/machine.ts";
import { pythonCandidates } from "./python_candidates.ts";
import { createPythonProcesses } from "./python_processes.ts";
import { createPythonTools, type PythonFailure } from "./python_tools.ts";
import { isMissingPython, runPythonSnippet } from "./run_python_snippet.ts";

const toolFolder = resolve("app/python");
const folder = temporaryFolder();

const createTools = (own = {}) =>
  createPythonTools({ toolFolder, packaged: false, resources: folder, ...own });

test("a run in an interpreter of its own says what it printed, or what went wrong", async () => {
  const processes = createPythonProcesses(toolFolder);
  const run = (code: string, input?: string, timeoutMs?: number) =>
    runPythonSnippet(processes, "python3", code, input, timeoutMs).catch((error: Error) => error.message);
  const cases: [code: string, outcome: string, timeoutMs?: number][] = [
    ["import own_tools\nprint(input(), __name__)", "Zoë 🎮 __main__"],
    ["print('x' * 9_000_000)", "Python helper stdout exceeded its 8MB cap."],
    ["raise SystemExit('no tools')", "no tools"],
    ["raise SystemExit(3)", "Helper exited with code 3"],
    ["import time\ntime.sleep(60)", "Timed out running helper with python3.", 500],
  ];
  // More than a pipe holds: most of these never read it.
  const input = `Zoë 🎮\n${"x".repeat(1_000_000)}`;
  const outcomes = await Promise.all(cases.map(([code, , timeoutMs]) => run(code, input, timeoutMs)));
  assert.deepEqual(
    outcomes,
    cases.map(([, outcome]) => outcome),
  );

  const mayEnd = join(folder, "may end");
  const waits = "import os, sys, time\nwhile not os.path.exists(sys.argv[1]): time.sleep(0.05)";
  const leaves = `import subprocess, sys
subprocess.Popen([sys.executable, '-c', ${JSON.stringify(waits)}, ${JSON.stringify(mayEnd)}])
print('left')`;
  assert.equal(await run(leaves), "left", "a program that it leaves behind holds nobody up");
  writeFileSync(mayEnd, "");
});

test("a snippet's JSON comes from the worker, else from an interpreter of its own", async (t) => {
  process.env.PYTHONHOME = join(folder, "another program's");
  t.after(() => delete process.env.PYTHONHOME);
  const { runExternalPythonJson, stop } = createTools();
  const cases: [code: string, reply: unknown][] = [
    ["print('[1, null]')", [1, null]],
    ["pass", {}],
    ["print('{\"own\": true}' if __name__ == '__main__' else 'no JSON')", { own: true }],
  ];
  for (const [code, reply] of cases) assert.deepEqual(await runExternalPythonJson(code), reply);

  const failure = await runExternalPythonJson<PythonFailure>("print('1\\n2')");
  assert.equal(failure.ok, false);
  assert.match(failure.message, /^persistent worker: .*JSON.*\npy\w+: .*JSON.*\npy\w*: .+$/);
  stop();
});

test("our own Python stands in for one that is missing, also when a program points to a shop instead", async (t) => {
  const { PATH } = process.env;
  t.after(() => Object.assign(process.env, { PATH }));
  const ask = async (name: string, script = "") => {
    process.env.PATH = join(folder, name);
    mkdirSync(process.env.PATH);
    writeFileSync(join(process.env.PATH, "python"), "Nobody may start it", { mode: 0o644 });
    if (script) writeFileSync(join(process.env.PATH, "python3"), `#!/bin/sh\n${script}`, { mode: 0o755 });
    const { runExternalPythonJson, stop } = createTools({ ownPython: resolve("dist/python.js") });
    const reply = await runExternalPythonJson("import json, sys\nprint(json.dumps(sys.platform))");
    stop();
    return reply;
  };
  assert.equal(await ask("nothing"), "emscripten");
  assert.ok(isMissingPython(9009, "Python wurde nicht gefunden"));
  assert.ok(isMissingPython(103, "Requested Python version (3) not installed"));
  assert.ok(isMissingPython(1, "xcode-select: note: No developer tools were found, requesting install."));
  assert.ok(!isMissingPython(1, "ValueError: 9009"));
  if (notOnWindows.scripts) return;
  const toShop = "Python was not found; run without arguments to install from the Microsoft Store";
  assert.equal(await ask("shop", `echo "${toShop}" >&2\nexec 2>&-\n/bin/sleep 0.2\nexit 1`), "emscripten");
  const { message } = (await ask("old", "echo 'Python 3.6 is too old' >&2\nexit 1")) as PythonFailure;
  assert.match(message, /\npython3: Python 3\.6 is too old\n/);
});

test("a page that asks for hundreds of things at once keeps one interpreter busy", async () => {
  const { runExternalPythonJson, prepare, stop } = createTools();
  prepare();
  const ask = () => runExternalPythonJson("import json\nprint(json.dumps(__name__))");
  const names = await Promise.all(Array.from({ length: 300 }, ask));
  assert.deepEqual([...new Set(names)], ["__zorv_worker__"]);
  stop();
});

test("the quit ends every interpreter, and whoever waits hears of it", async () => {
  const { runExternalPythonJson, stop } = createTools();
  const alone = join(folder, "alone");
  const waits = "import time\ntime.sleep(60)";
  const replies = [
    runExternalPythonJson<PythonFailure>(
      `if __name__ != '__main__': raise ValueError\nopen(${JSON.stringify(alone)}, 'w')\n${waits}`,
    ),
    runExternalPythonJson<PythonFailure>(waits),
    runExternalPythonJson<PythonFailure>(waits),
  ];
  while (!existsSync(alone)) await delay(10);
  stop();
  const [inOwn, inWorker, waiting] = (await Promise.all(replies)).map(({ message }) => message);
  assert.match(
    inOwn ?? "",
    /py\w+: Helper exited with code (SIGTERM|1)\npy\w*: The application is closing\./,
  );
  assert.match(inWorker ?? "", /^persistent worker: Python worker exited \((SIGTERM|1)\)\./);
  assert.match(waiting ?? "", /^persistent worker: py\w+: The application is closing\./);
});

test("the interpreter that came with the application goes before those of the system", () => {
  const machine = (platform: NodeJS.Platform, program = "", ZORV_PYTHON = ""): Machine => ({
    platform,
    env: { ZORV_PYTHON },
    home: "/",
    isProgram: (path) => path === program,
  });
  const cases: [Machine, packaged: boolean, resources: string, candidates: string[]][] = [
    [machine("linux"), true, "/app", ["python3", "python"]],
    [
      machine("linux", "/app/python/bin/python3"),
      true,
      "/app",
      ["/app/python/bin/python3", "python3", "python"],
    ],
    [
      machine("linux", "/src/.venv/bin/python3", "python"),
      false,
      "/src",
      ["python", "/src/.venv/bin/python3", "python3"],
    ],
    [
      machine("win32", "C:\\app\\python\\python.exe"),
      true,
      "C:\\app",
      ["C:\\app\\python\\python.exe", "python", "py"],
    ],
    [
      machine("win32", "C:\\src\\.venv\\Scripts\\python.exe"),
      false,
      "C:\\src",
      ["C:\\src\\.venv\\Scripts\\python.exe", "python", "py"],
    ],
  ];
  for (const [told, packaged, resources, candidates] of cases) {
    assert.deepEqual(pythonCandidates({ packaged, resources }, told), candidates);
  }
});
