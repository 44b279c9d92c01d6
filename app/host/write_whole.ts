import { mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

/** Replaces a file, or creates it with its folder. Whatever happens meanwhile, the old text or the new one is there whole. */
export function writeFileWhole(path: string, text: string): void {
  // Two processes may write the same file; each needs a temporary one of its own.
  const temporary = `${path}.${process.pid}.tmp`;
  mkdirSync(dirname(path), { recursive: true });
  try {
    writeFileSync(temporary, text, { flush: true });
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
