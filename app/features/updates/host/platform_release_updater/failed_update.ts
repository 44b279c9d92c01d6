/** An update is installed while the application is closed. If it fails, the version that comes back finds out here. */

import { basename, dirname, join } from "node:path";
import { byAge, entryAt, folderEntries } from "../../../../host/files/entries.ts";
import { readWholeText } from "../../../../host/files/held_files.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";

/** In the folder of what installs the update. */
export const FAILURE_FILE = "install-error.txt";

/** Whoever starts the application during its update gets the version that was there, and keeps it in place. */
export const IN_USE = "Brassfern was in use. Try again, and wait until it comes back by itself.";

/** What players would not understand. All else is in words, or in those of their system. */
const IN_WORDS: Readonly<Record<string, string>> = {
  "Installer exited with code 2":
    "The new files could not be written. Make room on the disk, then try again.",
  "Installer exited with code 3": IN_USE,
  "Updater activation was not authorized after helper startup":
    "The installer took too long to start. Try again.",
};

/** What installs an update of this version has a folder that begins like this: each one has its own. */
export const handOffFolders = (profile: string, version: string): string =>
  process.platform === "win32"
    ? join(profile, `update-handoff-${version}-`)
    : join(profile, "updates", `activate-${version}-`);

/** Whether this version was started just before another one took its place: it runs, but its files are gone. */
export async function isReplaced(resources: string, version: string): Promise<boolean> {
  const manifest = await readWholeText(join(resources, "package.json")).catch(noneIfMissing);
  return manifest !== undefined && recordOf(JSON.parse(manifest)).version !== version;
}

/** Why the last of these has failed; empty if it did not, or if there is none. */
export async function lastFailure(handOffs: string): Promise<string> {
  const parent = dirname(handOffs);
  if (!(await entryAt(parent))) return "";
  const folders = (await folderEntries(parent)).filter(({ name }) => name.startsWith(basename(handOffs)));
  const [last] = folders.sort(byAge);
  const file = last && join(last.path, FAILURE_FILE);
  if (!file || !(await entryAt(file))) return "";
  const problem = (await readWholeText(file)).trim();
  return IN_WORDS[problem] ?? problem;
}
