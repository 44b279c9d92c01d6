import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

const folders: string[] = [];

// By then nothing that the tests have started writes any more, whichever hook has ended it.
process.on("exit", () => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
});

/** A new folder that goes when the tests of its file have run. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zorv-test-"));
  folders.push(folder);
  return folder;
}
