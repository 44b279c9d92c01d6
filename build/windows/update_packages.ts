import { copyFile, cp, mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { changeVersion, FAILING, NEXT } from "../../test/other_version.ts";
import { makeFolder } from "../package/folder.ts";
import { makeInstaller } from "../package/windows_archives.ts";
import { PREFIX } from "./set_up.ts";

const ICON = "resources/app/resources/branding/brassfern.ico";

/** This version, ready to be started, and the installers of two later ones: packages are made on Linux alone. */
export async function makeUpdatePackages(place: string): Promise<void> {
  const own = join(place, "this");
  await makeFolder(own, { platform: "win32" });

  const next = join(place, "next");
  await cp(own, next, { recursive: true });
  await changeVersion(next, NEXT);

  const failing = join(place, "failing");
  await mkdir(dirname(join(failing, ICON)), { recursive: true });
  await copyFile(join(own, ICON), join(failing, ICON));
  // Without a process to end, it fails.
  await copyFile(join(PREFIX, "drive_c/windows/system32/taskkill.exe"), join(failing, "Plovrin.exe"));

  for (const [folder, version] of [
    [next, NEXT],
    [failing, FAILING],
  ] as const) {
    const [file] = packageNames(`v${version}`, "win32") as [string, string];
    makeInstaller({ folder, file: join(place, file), version, packing: "zlib" });
  }
}
