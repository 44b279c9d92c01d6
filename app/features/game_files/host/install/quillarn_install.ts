/** The spawning mod: three texts, which players edit. Only what earlier releases have shipped is ever replaced. */

import { dirname, join } from "node:path";
import { entryAt } from "../../../../host/files/entries.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import { readShipped } from "../shipped.ts";
import { currentFile, type FileChange, type Step } from "./file_changes.ts";

const FILES = ["__init__.py", "pyproject.toml", "LICENSE"];

/** An editor may have saved the file with other line ends, and nothing else. */
const textDigest = (bytes: Buffer): Promise<string> =>
  sha256(Buffer.from(bytes.toString("latin1").replaceAll("\r\n", "\n"), "latin1"));

export async function planQuillarn(
  source: string,
  destination: string,
  earlier: Readonly<Record<string, readonly string[]>>,
): Promise<Step> {
  for (const folder of [dirname(destination), destination]) await assertFolder(folder);
  const changes: FileChange[] = [];
  for (const name of FILES) {
    const path = join(destination, name);
    const contents = await readShipped(join(source, name));
    const before = await currentFile(path);
    if (before?.length) {
      const digest = await textDigest(before);
      if (digest === (await textDigest(contents))) continue;
      // Publishers may have noted the file's own digest.
      const digests = [digest, await sha256(before)];
      if (!digests.some((one) => earlier[name]?.includes(one))) {
        throw new Error(
          `Setup preserved your version of ${path}. Move it aside, retry Setup, then merge your changes.`,
        );
      }
    }
    changes.push({ path, contents, before });
  }
  return {
    changes,
    changed: (path) =>
      `The file changed during Setup. Your file was preserved. Retry after closing the editor: ${path}`,
  };
}

/** It may be missing. */
async function assertFolder(folder: string): Promise<void> {
  const found = await entryAt(folder);
  if (found && !found.isDirectory()) {
    throw new Error(`Choose a regular SDK mod directory. Setup cannot update ${folder}.`);
  }
}
