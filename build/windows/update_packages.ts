import { join } from "node:path";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { changeVersion, NEXT } from "../../test/other_version.ts";
import { makeFolder } from "../package/folder.ts";
import { makeInstaller } from "../package/windows_archives.ts";

/** This version, ready to be started, and the installer of the next one: packages are made on Linux alone. */
export async function makeUpdatePackages(place: string): Promise<void> {
  await makeFolder(join(place, "this"), { platform: "win32" });
  const next = join(place, "next");
  await makeFolder(next, { platform: "win32" });
  await changeVersion(next, NEXT);
  const [file] = packageNames(`v${NEXT}`, "win32") as [string, string];
  makeInstaller({ folder: next, file: join(place, file), version: NEXT, packing: "zlib" });
}
