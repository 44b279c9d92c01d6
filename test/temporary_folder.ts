import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after } from "node:test";

/** A new folder that goes when the tests of its file have run. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zorv-test-"));
  after(() => rmSync(folder, { recursive: true }));
  return folder;
}
