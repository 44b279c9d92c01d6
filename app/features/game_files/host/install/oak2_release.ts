/** The SDK manager's own release. Only what has the pinned digest is ever used, wherever it comes from. */

import { join } from "node:path";
import { readWhole } from "../../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { askService } from "../../../../host/services/ask_service.ts";
import type { Publisher } from "../../../../host/services/publisher.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import { readShipped } from "../shipped.ts";

export const OAK2_VERSION = "0.3";
export const OAK2_RELEASE_TAG = `v${OAK2_VERSION}`;
export const OAK2_LICENSE_SPDX = "LGPL-3.0";

export interface Oak2Sources {
  publisher: Publisher;
  /** The archive that ships with the application. */
  bundledZip: string;
  /** Keeps what was downloaded. */
  cacheFolder: string;
}

export interface Oak2Archive {
  path: string;
  bytes: Buffer;
}

export async function bundledOak2({ publisher, bundledZip }: Oak2Sources): Promise<Oak2Archive> {
  const bytes = await readShipped(bundledZip);
  if ((await sha256(bytes)) !== publisher.sdkArchiveSha256) {
    throw new Error("Bundled SDK failed SHA-256 verification.");
  }
  return { path: bundledZip, bytes };
}

const DOWNLOAD_MS = 10 * 60_000;
const LARGEST_DOWNLOAD = 256 * 1024 * 1024;

/** What is at hand comes first: to download the same bytes again would only take time, and may fail. */
export async function ensureOak2ZipCached(sources: Oak2Sources): Promise<Oak2Archive> {
  const { publisher, cacheFolder, bundledZip } = sources;
  const cached = join(cacheFolder, `oak2-sdk-${OAK2_RELEASE_TAG}.zip`);
  for (const path of [cached, bundledZip]) {
    const bytes = await readWhole(path).catch(() => undefined);
    if (bytes && (await sha256(bytes)) === publisher.sdkArchiveSha256) return { path, bytes };
  }
  const { reply, body } = await askService(publisher.sdkArchive, {
    withinMs: DOWNLOAD_MS,
    largest: LARGEST_DOWNLOAD,
  });
  if (!reply.ok) throw new Error(`Download failed (${reply.status}) for ${publisher.sdkArchive}`);
  if ((await sha256(body)) !== publisher.sdkArchiveSha256) {
    throw new Error("Downloaded oak2-sdk.zip failed SHA-256 verification.");
  }
  await writeFileWhole(cached, body);
  return { path: cached, bytes: body };
}

/** What stands beside the archive, as its licence asks. */
export async function writeOak2LicenseNotice({ publisher, cacheFolder }: Oak2Sources): Promise<string> {
  const path = join(cacheFolder, "OAK2_NOTICE.txt");
  const lines = [
    "oak2-mod-manager (BL4 PythonSDK Mod Manager)",
    "",
    `Version: ${OAK2_RELEASE_TAG}`,
    `License: ${OAK2_LICENSE_SPDX}`,
    `Source / project: ${publisher.sdkProject}`,
    `License text: ${publisher.sdkLicense}`,
    `Official release asset: ${publisher.sdkArchive}`,
    `Install guide: ${publisher.sdkGuide}`,
    "",
    "The application ships the project's official release archive, unchanged.",
    "Downloaded copies of it lie in the application's profile folder.",
    `It is free software under ${OAK2_LICENSE_SPDX}: its text is named above, GNU's terms are at https://www.gnu.org/licenses/.`,
  ];
  await writeFileWhole(path, `${lines.join("\n")}\n`);
  return path;
}
