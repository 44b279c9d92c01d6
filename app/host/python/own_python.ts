/**
 * A Python that needs no installation: started as `python -c …` is, it behaves as that does. It sees none of the
 * machine's files but those beside the tool modules, among which it is started.
 */

import { readSync, writeSync } from "node:fs";
import { basename, dirname } from "node:path";
import { fileURLToPath } from "node:url";
import { loadPyodide } from "pyodide";

const TOOLS = `/app/${basename(process.cwd())}`;

/** At the end of a pipe, Windows fails. */
function read(bytes: Uint8Array): number {
  try {
    return readSync(0, bytes);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EOF") return 0;
    throw error;
  }
}
const writeTo = (stream: number) => ({ write: (bytes: Uint8Array) => writeSync(stream, bytes) });

const python = await loadPyodide({
  // By itself, it does not find its files in a folder such as "Program Files (x86)".
  indexURL: dirname(fileURLToPath(import.meta.resolve("pyodide"))),
  args: process.argv.slice(2),
  // Whatever is set for a Python of this machine is not for this one.
  env: { PYTHONINSPECT: "", PYTHONDONTWRITEBYTECODE: "1" },
  async fsInit(files) {
    files.mkdir("/app");
    files.mount(files.filesystems.NODEFS, { root: dirname(process.cwd()) }, "/app");
  },
  // By itself, it would take those of Node.js, which then lose what a pipe has no room for.
  stdin: () => null,
  stdout: () => {},
  stderr: (text) => void writeSync(2, `${text}\n`),
});
python.setStdin({ read });
python.setStdout(writeTo(1));
python.setStderr(writeTo(2));
python.FS.chdir(TOOLS);

/** What its own command line calls; it has no type. */
const { _module } = python as unknown as { _module: { _run_main(): number } };
try {
  process.exitCode = _module._run_main();
} catch (error) {
  // So it ends when a snippet has it end at once.
  const { status } = error as { status?: number };
  if (status === undefined) throw error;
  process.exit(status);
}
