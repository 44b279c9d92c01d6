import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { after, test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PersistentPythonWorker } from "./persistent_python_worker.ts";
import { MAX_OUTPUT_BYTES } from "./process_output.ts";
import { createPythonProcesses } from "./python_processes.ts";

const processes = createPythonProcesses(resolve("app/python"));
after(processes.end);
const folder = temporaryFolder();

const createWorker = (candidates = ["python3"], idleMs?: number, patienceMs?: number) =>
  new PersistentPythonWorker(processes, candidates, idleMs, patienceMs);

const fakeInterpreter = (name: string, script: string): string => {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\n${script}`, { mode: 0o755 });
  return path;
};

test("snippets run in turn and share the modules they import, nothing else", async () => {
  const worker = createWorker();
  const outputs = await Promise.all([
    worker.run("import json\njson.seen = 'kept'\nname = input()\nprint(name, __name__)", "Zoë 🎮\n"),
    worker.run("import json\nprint(json.seen, 'name' in globals(), repr(input and open(0).read()))"),
    worker.run("pass"),
    // In JSON that a snippet prints, half a character is still what it was.
    worker.run(`print('"\\ud83c"')`),
  ]);
  assert.deepEqual(outputs, ["Zoë 🎮 __zorv_worker__", "kept False ''", "", '"\\ud83c"']);
});

test("whatever a snippet does, it fails alone", async () => {
  const worker = createWorker();
  const cases: [snippet: string, outcome: RegExp, timeoutMs?: number][] = [
    ["while True: pass", /^Timed out running persistent Python helper after 200ms\.$/, 200],
    ["import os\nwhile True: os.write(1, b'x' * 65536)", /^Timed out/, 200],
    ["raise ValueError('Zoë')", /^Traceback .*ValueError: Zoë/s],
    ["print(", /SyntaxError/],
    ["raise SystemExit(3)", /^Python worker exited \(3\)\.$/],
    ["import os\nos.kill(os.getpid(), 9)", /^Python worker exited \((SIGKILL|9)\)\.$/],
    ["import os\nos.closerange(0, 100)", /^(Python worker exited|write E)/],
    [
      "import os, subprocess, sys\nos.write(1, b'{\\n')\nsubprocess.run([sys.executable, '-c', 'input()'])\nprint(1)",
      /^1$/,
    ],
    ["import threading, time\nthreading.Thread(target=time.sleep, args=[60]).start()\nprint(1)", /^1$/],
  ];
  const outcomes = await Promise.all(
    cases.flatMap(([snippet, , timeoutMs]) => [
      worker.run(snippet, "", timeoutMs).catch((error: Error) => error.message),
      worker.run("print('next')"),
    ]),
  );
  for (const [index, [, outcome]] of cases.entries()) {
    assert.match(outcomes[index * 2] ?? "", outcome);
    assert.equal(outcomes[index * 2 + 1], "next");
  }
});

test("a snippet that hangs is begun anew and holds nobody up, and a slow one goes on", {
  skip: notOnWindows.paths,
}, async () => {
  const worker = createWorker(["python3"], undefined, 1000);
  const own = "import os, time\nprint(os.getpid())";
  const hangs = "import time\ntime.sleep(60)";
  /** `first` is done once alone: whoever begins the snippet anew does `again`. */
  const snippet = (name: string, first: string, again: string) =>
    `try: open(${JSON.stringify(join(folder, name))}, "x").close()
except FileExistsError: exec(${JSON.stringify(again)})
else: exec(${JSON.stringify(first)})
${own}`;

  const before = await worker.run(own);
  const [hung, next] = await Promise.all([worker.run(snippet("hung", hangs, "")), worker.run(own)]);
  assert.notEqual(hung, before);
  assert.equal(next, hung);

  // It ends once it has been begun anew, however long another interpreter takes to start.
  const begun = JSON.stringify(join(folder, "begun anew"));
  const waits = `import os, time\nwhile not os.path.exists(${begun}): time.sleep(0.01)`;
  const slow = await worker.run(snippet("slow", waits, `open(${begun}, "x").close()\n${hangs}`));
  assert.deepEqual([slow, await worker.run(own)], [next, next]);

  const always = assert.rejects(worker.run(hangs, "", 10_000), /Timed out running/);
  assert.notEqual(await worker.run(own), next);
  await always;
});

test("where no second interpreter starts, a slow one still answers, and does what waits behind it", {
  skip: notOnWindows.scripts,
}, async () => {
  for (const [name, second] of Object.entries({ fails: "exit 4", hangs: "exec sleep 60" })) {
    const tried = join(folder, `${name}, tried`);
    const once = `mkdir "${join(folder, name)}" 2>/dev/null && exec python3 "$@"\ntouch "${tried}"\n${second}`;
    const worker = createWorker([fakeInterpreter(`${name} the second time`, once)], undefined, 200);
    const slow = `import os, time\nwhile not os.path.exists(${JSON.stringify(tried)}): time.sleep(0.01)\ntime.sleep(0.3)`;
    const [outcome, next] = await Promise.all([
      worker.run(`${slow}\nprint('slow')`),
      worker.run("print('next')"),
    ]);
    assert.deepEqual([outcome, next], ["slow", "next"], name);
  }
});

test("output is cut at its limit, between two characters", async () => {
  const output = await createWorker().run("print('x', end='')\nprint('ü' * 9_000_000)\nprint('more')");
  assert.equal(Buffer.byteLength(output), MAX_OUTPUT_BYTES - 1);
  assert.match(output, /^xü+$/);
});

test("a hundred requests may wait", async () => {
  const worker = createWorker();
  const accepted = Array.from({ length: 100 }, (_, index) => worker.run(`print(${index})`));
  await assert.rejects(worker.run("print(100)"), { message: "Python helper queue is full." });
  assert.deepEqual(
    await Promise.all(accepted),
    accepted.map((_, index) => `${index}`),
  );
});

test("the first interpreter that gets ready is taken", { skip: notOnWindows.scripts }, async ({ mock }) => {
  const missing = join(folder, "missing");
  const chatty = fakeInterpreter("chatty", "echo Welcome; exec sleep 60");
  const broken = fakeInterpreter("broken", "exit 4");
  assert.equal(await createWorker([missing, chatty, broken, "python3"]).run("print(1)"), "1");

  const worker = createWorker([missing, chatty, broken]);
  const message = [
    `${missing}: spawn ${missing} ENOENT`,
    `${chatty}: Python worker returned invalid framed JSON.`,
    `${broken}: Python worker exited (4).`,
  ].join("\n");
  await Promise.all([1, 2].map(() => assert.rejects(worker.run("print(1)"), { message })));
  await assert.rejects(createWorker([]).run("print(1)"), {
    message: "No Python helper executable is available.",
  });

  mock.timers.enable({ apis: ["setTimeout"] });
  const silent = createWorker([fakeInterpreter("silent", "exec sleep 60")]).run("print(1)");
  mock.timers.tick(6000);
  await assert.rejects(silent, /silent: Timed out starting Python worker\.$/);
});

test("an interpreter without work ends, and the next snippet gets a new one", async () => {
  const worker = createWorker(["python3"], 50);
  const process = "import os\nprint(os.getpid())";
  const long = `import time\ntime.sleep(0.2)\n${process}`;
  // Both are asked at once: between them, a busy machine may take longer than it waits for work.
  const [first, second] = await Promise.all([worker.run(process), worker.run(long)]);
  assert.equal(first, second);
  await delay(200);
  assert.notEqual(await worker.run(process), first);
});
