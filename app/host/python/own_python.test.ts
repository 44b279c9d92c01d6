import assert from "node:assert/strict";
import { cpSync, mkdirSync, writeFileSync } from "node:fs";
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
cpSync("app/python", toolFolder, { recursive: true });
const publishersTools = join(app, "resources/external_app/v22_parts_codes_fixed");
mkdirSync(publishersTools, { recursive: true });
for (const [name, content] of Object.entries({
  "größe 🎮.txt": "Zoë 🎮",
  "external_validator.py": "text = open('größe 🎮.txt').read()",
  // Our own tools have a module of this name.
  "item_code.py": "",
})) {
  writeFileSync(join(publishersTools, name), content, "utf8");
}
const processes = createPythonProcesses(toolFolder);
after(processes.end);

const SNIPPETS: [code: string, timeoutMs?: number][] = [
  ["import external_validator, item_code\nprint(external_validator.text, len(input()))"],
  [
    "import external_serial_tools as tools\nprint(tools.convert_serial_tool('13, 0, 1, 50| 2, 7|| {1}|')['ok'])",
  ],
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
  assert.match(own?.[0] ?? "", /^Zoë 🎮 \d+$/, "the publisher's own tool goes before ours");
  assert.equal(own?.[1], "True", "ours work beside his");
});
