import { mkdirSync, readdirSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { notOnWindows } from "./not_on_windows.ts";
import { temporaryFolder } from "./temporary_folder.ts";

/** A `PATH` with all programs of this machine but Node.js and Python. */
export function programsWithoutPython(): string {
  const folder = join(temporaryFolder(), "programs");
  mkdirSync(folder);
  // There, the application finds what it needs by itself.
  if (notOnWindows.links) return folder;
  const others = readdirSync("/usr/bin").filter((name) => !/^(node|np[mx]|python|py)/.test(name));
  for (const name of others) symlinkSync(join("/usr/bin", name), join(folder, name));
  return folder;
}
