import { chmodSync } from "node:fs";
import { join } from "node:path";
import { makeFolder } from "../../build/package/folder.ts";
import { version } from "../../package.json";
import { temporaryFolder } from "../temporary_folder.ts";

let making: Promise<string> | undefined;

async function make(): Promise<string> {
  const place = temporaryFolder();
  // Whoever of this computer's users tries it has to read it.
  chmodSync(place, 0o755);
  const folder = join(place, `ZORV-Portable-v${version}-linux-x64`);
  await makeFolder(folder, { platform: "linux" });
  return folder;
}

/** The package's folder. To make it takes longer than most stories, so that they share one: whoever changes it copies it. */
export function madePackage(): Promise<string> {
  making ??= make();
  return making;
}
