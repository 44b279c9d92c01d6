/** Makes all forms of a release, as the download server has them, with the feed that tells of them. */

import { existsSync, mkdtempSync } from "node:fs";
import { mkdir, rename, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { sha256File } from "../../app/host/files/sha256_file.ts";
import { version } from "../../package.json";
import { bundle } from "../bundle.ts";
import type { PackagePlatform } from "../npm_packages.ts";
import { makeFolder } from "./folder.ts";
import { packPortable, packSingleFile } from "./linux_archives.ts";
import { missingParts } from "./publishers_part.ts";
import { sign } from "./sign.ts";
import { makeInstaller, packZip } from "./windows_archives.ts";

const TAG = `v${version}`;

interface Form {
  system: string;
  pack(folder: string, installer: string, portable: string, signer?: string): unknown;
}

const forms: Record<PackagePlatform, Form> = {
  linux: {
    system: "Linux",
    pack(folder, installer, portable) {
      packPortable(folder, portable, 9);
      return packSingleFile(portable, installer);
    },
  },
  win32: {
    system: "Windows",
    pack(folder, installer, portable, signer) {
      packZip(folder, portable);
      makeInstaller({ folder, file: installer, version, packing: "/SOLID lzma", signer });
      if (signer) sign(installer, signer);
    },
  },
};

/** What the feed says of a file. */
const describe = async (name: string, path: string) => ({
  name,
  sha256: await sha256File(path),
  size: (await stat(path)).size,
});

const tell = (text: string): void => void process.stderr.write(`${text}\n`);

async function expectAllParts(): Promise<void> {
  const missing = await missingParts();
  if (!missing.length) return;
  throw new Error(
    [
      "Players would get what merely stands in for the real thing. Put these in first:",
      ...missing.map((part) => `  ${part}`),
      'README.md tells more of them, under "Publish a release".',
      "To only try the packages out: npm run package -- --stand-ins",
    ].join("\n"),
  );
}

interface Options {
  python: string | undefined;
  signer: string | undefined;
}

/** Gives what the feed says of the two files that it puts into `place`. */
async function makeForms(platform: PackagePlatform, place: string, options: Options) {
  const { system, pack } = forms[platform];
  const names = packageNames(TAG, platform) as [string, string];
  const [installer, portable] = names;
  const work = mkdtempSync(join(tmpdir(), "zorv-package-"));
  try {
    // Windows unpacks no path of more than 260 characters, and puts a folder with the archive's name around it.
    const folder = join(work, platform === "win32" ? "Brassfern" : portable.replace(/\.tar\.gz$/, ""));
    tell(`Putting the files for ${system} together…`);
    await makeFolder(folder, { platform, ...options });
    tell(`Packing them for ${system}, which takes a while…`);
    await pack(folder, join(place, installer), join(place, portable), options.signer);
  } finally {
    await rm(work, { recursive: true });
  }
  return Promise.all(names.map((name) => describe(name, join(place, name))));
}

export async function makePackages(args: readonly string[]): Promise<void> {
  const { values } = parseArgs({
    args: [...args],
    options: {
      "stand-ins": { type: "boolean" },
      "linux-python": { type: "string" },
      "windows-python": { type: "string" },
      sign: { type: "string" },
    },
  });
  const isTrial = values["stand-ins"];
  if (!isTrial) await expectAllParts();
  const pythons = { linux: values["linux-python"], win32: values["windows-python"] };
  const signer = values.sign && resolve(values.sign);
  if (signer && !existsSync(signer)) throw new Error(`There is no program ${signer} to sign with.`);

  tell("Building the application…");
  await bundle();
  // Nobody uploads by mistake what only stands in.
  const place = isTrial ? "trial-packages" : "packages";
  const release = join(place, `zorv-${TAG}`);
  const unfinished = join(place, "unfinished");
  const isReplaced = !isTrial && existsSync(release);
  const assets = [];
  try {
    await rm(unfinished, { recursive: true, force: true });
    await mkdir(unfinished, { recursive: true });
    for (const platform of ["linux", "win32"] as const) {
      assets.push(...(await makeForms(platform, unfinished, { python: pythons[platform], signer })));
    }
    await rm(release, { recursive: true, force: true });
    await rename(unfinished, release);
  } finally {
    await rm(unfinished, { recursive: true, force: true });
  }
  const feed = join(place, "updates", "bl4", "latest.json");
  await mkdir(dirname(feed), { recursive: true });
  await writeFile(feed, `${JSON.stringify({ schema_version: 1, version, assets }, null, 2)}\n`);

  const files = [...assets.map(({ name }) => join(release, name)), feed];
  process.stdout.write(`${files.join("\n")}\n`);
  if (isReplaced)
    tell(`They replace an earlier ${TAG}. Players who have that get no update: README.md tells of versions.`);
  if (!signer)
    tell("The Windows programs are not signed, so Windows will warn of them: README.md tells of --sign.");
}
