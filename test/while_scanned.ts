import fs from "node:fs";
import files from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { tmpdir } from "node:os";

type Done = (error: Error) => void;

const { readFile } = files;
const open = fs.open as (path: string, flags: string, mode: number, done: Done) => void;

const SCAN_MS = 50;

/** While a virus scanner looks into the tests' files: each is refused to everybody, from the first who reads it on. */
export async function whileScanned<Result>(run: () => Result | Promise<Result>): Promise<Result> {
  const held = Object.assign(new Error("Held"), { code: "EBUSY" });
  const free = new Map<string, number>();
  function isHeld(path: string): boolean {
    if (!path.startsWith(tmpdir()) || !fs.existsSync(path)) return false;
    const now = performance.now();
    if (!free.has(path)) free.set(path, now + SCAN_MS);
    return now < Number(free.get(path));
  }
  Object.assign(files, {
    async readFile(path: string, ...options: []) {
      if (isHeld(path)) throw held;
      return readFile(path, ...options);
    },
  });
  Object.assign(fs, {
    open: (path: string, flags: string, mode: number, done: Done) =>
      isHeld(path) ? done(held) : open(path, flags, mode, done),
  });
  syncBuiltinESMExports();
  try {
    return await run();
  } finally {
    Object.assign(files, { readFile });
    Object.assign(fs, { open });
    syncBuiltinESMExports();
  }
}
