import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { listPackageFiles } from "../../app/features/updates/host/platform_release_updater/package_files.ts";

/** Game data, in whose place the player can put his own. */
export const ITEMS = "resources/app/resources/docs/items.json";

/** Game data that the player has left alone. */
export const SIZES = "resources/app/resources/docs/größen.json";

/** All that an installer looks at; each file says the version. */
export async function writeSmallPackage(folder: string, version: string): Promise<void> {
  for (const file of ["Plovrin.exe", "resources/dist/main.js", ITEMS, SIZES]) {
    await mkdir(dirname(join(folder, file)), { recursive: true });
    await writeFile(join(folder, file), version);
  }
  await listPackageFiles(folder);
}
