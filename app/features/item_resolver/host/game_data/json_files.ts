import { readFileSync } from "node:fs";
import { parseJsonText } from "../../../../shared/json_text.ts";

/** What the file holds; null where there is none, or none that can be read. */
export type ReadJson = (path: string) => unknown;

/** Names and numbers come from the same big files: each is read and parsed once, and let go with the reader. */
export function readEachOnce(): ReadJson {
  const read = new Map<string, unknown>();
  return (path) => {
    if (!read.has(path)) read.set(path, readJson(path));
    return read.get(path);
  };
}

function readJson(path: string): unknown {
  try {
    return path ? parseJsonText(readFileSync(path, "utf8")) : null;
  } catch {
    return null;
  }
}
