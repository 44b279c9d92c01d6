import assert from "node:assert/strict";
import { cpSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PersistentPythonWorker } from "./persistent_python_worker.ts";
import { createPythonProcesses } from "./python_processes.ts";

/** Each sign in it is one that careless programs stumble over. */
const app = join(temporaryFolder(), "Zoë & Müller's 100% (1)");
const toolFolder = join(app, "python");
const ownPython = join(app, "dist", "python.js");
cpSync("dist/python.js", ownPython);
cpSync("node_modules/pyodide", join(app, "node_modules", "pyodide"), { recursive: true });
writeFileSync(join(app, "package.json"), '{"type": "module"}');
cpSync("app/python/worker_loop.py", join(toolFolder, "worker_loop.py"));
writeFileSync(join(app, "größe 🎮.txt"), "Zoë 🎮", "utf8");
writeFileSync(
  join(toolFolder, "own_tool.py"),
  "from pathlib import Path\ntext = next(Path(__file__).parent.parent.glob('*.txt')).read_text()",
);
const processes = createPythonProcesses(toolFolder);
after(processes.end);

const SNIPPETS: [code: string, timeoutMs?: number][] = [
  ["import own_tool\nprint(own_tool.text, len(input()))"],
  ["import hashlib, sys\nprint(hashlib.sha256(sys.stdin.read().encode()).hexdigest())"],
  ["import sys, zlib\nprint(zlib.decompress(zlib.compress(sys.stdin.read().encode())).decode()[-9:])"],
  ["print('x', end='')\nprint('ü' * 9_000_000)"],
  ["raise ValueError('Zoë')"],
  ["while True: pass", 500],
  ["raise SystemExit(3)"],
  ["print('next', repr('\\ud83c'))"],
];

test("our own Python gives what an installed one gives, and fails as it does", async () => {
  const input = "Zoë 🎮 ".repeat(700_000);
  const outcomesOf = (interpreter: string) => {
    const worker = new PersistentPythonWorker(processes, [interpreter]);
    return Promise.all(
      SNIPPETS.map(([code, timeoutMs = 60_000]) =>
        // Of an error, its last line: what leads to it differs from version to version.
        worker.run(code, input, timeoutMs).catch(({ message }: Error) => message.trim().split("\n").at(-1)),
      ),
    );
  };
  const [own, installed] = await Promise.all([ownPython, "python3"].map(outcomesOf));
  assert.deepEqual(own, installed);
  assert.match(own?.[0] ?? "", /^Zoë 🎮 \d+$/);
});
