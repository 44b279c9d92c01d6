import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** Writes files that ship, by their paths below the application's resources. */
export function writeResources(files: ReadonlyMap<string, string | Uint8Array>): void {
  for (const [path, content] of files) {
    const file = join("app/resources", path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
}
