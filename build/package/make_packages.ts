/** Makes all forms of a release, as the download server has them, with the feed that tells of them. */

import { mkdtempSync } from "node:fs";
import { mkdir, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { sha256File } from "../../app/host/files/sha256_file.ts";
import { version } from "../../package.json";
import { makeFolder, type PackagePlatform } from "./folder.ts";
import { packPortable, packSingleFile } from "./linux_archives.ts";
import { makeInstaller, packZip } from "./windows_archives.ts";

const TAG = `v${version}`;
const PLACE = "packages";

const forms: Record<PackagePlatform, (folder: string, installer: string, portable: string) => unknown> = {
  linux(folder, installer, portable) {
    packPortable(folder, portable, 9);
    return packSingleFile(portable, installer);
  },
  win32(folder, installer, portable) {
    packZip(folder, portable);
    makeInstaller({ folder, file: installer, version, packing: "/SOLID lzma" });
  },
};

/** What the feed says of a file. */
const describe = async (name: string, path: string) => ({
  name,
  sha256: await sha256File(path),
  size: (await stat(path)).size,
});

export async function makePackages(args: readonly string[]): Promise<void> {
  const windowsPython = args.find((arg) => arg.startsWith("--windows-python="))?.replace(/^.*?=/, "");
  const release = join(PLACE, `zorv-${TAG}`);
  await rm(release, { recursive: true, force: true });
  await mkdir(release, { recursive: true });
  const work = mkdtempSync(join(tmpdir(), "zorv-package-"));
  const assets = [];
  try {
    for (const platform of ["linux", "win32"] as const) {
      const [installer, portable] = packageNames(TAG, platform) as [string, string];
      // Windows unpacks no path of more than 260 characters, and puts a folder with the archive's name around it.
      const folder = join(work, platform === "win32" ? "Brassfern" : portable.replace(/\.tar\.gz$/, ""));
      await makeFolder(folder, { platform, windowsPython });
      await forms[platform](folder, join(release, installer), join(release, portable));
      for (const name of [installer, portable]) {
        assets.push(await describe(name, join(release, name)));
        process.stdout.write(`${join(release, name)}\n`);
      }
    }
  } finally {
    await rm(work, { recursive: true });
  }
  const feed = join(PLACE, "updates", "bl4", "latest.json");
  await mkdir(dirname(feed), { recursive: true });
  await writeFile(feed, `${JSON.stringify({ schema_version: 1, version, assets }, null, 2)}\n`);
  process.stdout.write(`${feed}\n`);
}
