/** What only its publisher has for a release. The repository has stand-ins for that, which merely have the right form. */

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { normalizeManifestVersion } from "../../app/features/updates/host/release_manifest.ts";
import { sha256File } from "../../app/host/files/sha256_file.ts";
import { serviceAddresses } from "../../app/host/services/service_addresses.ts";
import { messageOf } from "../../app/shared/errors.ts";
import { parseJsonText } from "../../app/shared/json_text.ts";
import { isOnThisComputer } from "../../app/shared/loopback.ts";
import { recordOf } from "../../app/shared/loose_values.ts";
import { catalogDataFiles } from "../catalog_data/files.ts";
import { gameDataDigests, gameDataFiles } from "../game_data/files.ts";
import { itemDataFiles } from "../item_data/files.ts";

const RESOURCES = "app/resources";
const PUBLISHER = "publisher.json";
const VERSIONS = "releases/latest.json";
const DASHBOARD = "afk_shift/manifest.json";

const standIns = new Map<string, string | Buffer>([...itemDataFiles, ...catalogDataFiles, ...gameDataFiles]);
// Of these two it counts what they say, and the words of the tours are no stand-in.
for (const path of [VERSIONS, DASHBOARD, "docs/data/tutorial_copy.json"]) standIns.delete(path);

/** Which file names the digest of which other one, and how. */
const DIGESTS = [
  [PUBLISHER, "sdkArchiveSha256", "oak2/oak2-sdk.zip"],
  [`${RESOURCES}/${DASHBOARD}`, "sha256", "afk_shift/pakchunk90-Windows_90_P.pak"],
  [`${RESOURCES}/${DASHBOARD}`, "companion_sha256", "afk_shift/VuzurEvoravevar.sdkmod"],
] as const;

/** Reserved names, which belong to nobody. */
const NOBODYS = /(^|\.)(invalid|test|example|localhost|example\.(com|net|org))$/;

function leadsNowhere(address: unknown): boolean {
  const url = new URL(URL.canParse(String(address)) ? String(address) : "about:blank");
  return !/^https?:$/.test(url.protocol) || NOBODYS.test(url.hostname) || isOnThisComputer(url);
}

function missingAddresses(file: string, record: object): string[] {
  const names = Object.entries(record).flatMap(([name, address]) => (leadsNowhere(address) ? [name] : []));
  return names.length ? [`${file}: the addresses for ${names.join(", ")}`] : [];
}

function recordIn(root: string, file: string): Record<string, unknown> {
  const path = join(root, file);
  try {
    return existsSync(path) ? recordOf(parseJsonText(readFileSync(path, "utf8"))) : {};
  } catch (error) {
    throw new Error(`${file} can't be read: ${messageOf(error)}`);
  }
}

function isReal(root: string, path: string): boolean {
  const file = join(root, RESOURCES, path);
  return existsSync(file) && !readFileSync(file).equals(Buffer.from(standIns.get(path) ?? ""));
}

async function missingDigests(root: string): Promise<string[]> {
  const missing = DIGESTS.map(async ([file, name, path]) => {
    const text = `${file}: ${name}, the SHA-256 digest of ${RESOURCES}/${path}`;
    if (!isReal(root, path)) return [text];
    const digest = await sha256File(join(root, RESOURCES, path));
    return recordIn(root, file)[name] === digest ? [] : [`${text}: ${digest}`];
  });
  return (await Promise.all(missing)).flat();
}

/** Each thing that is still missing below `root`, after the file that it belongs into. */
export async function missingParts(root = "."): Promise<string[]> {
  const publisher = recordIn(root, PUBLISHER);
  const pages = Object.entries(publisher).filter(
    ([name, value]) => typeof value === "string" && !name.endsWith("Sha256"),
  );
  const missing = [
    ...missingAddresses(PUBLISHER, Object.fromEntries(pages)),
    ...missingAddresses("services.json", serviceAddresses({ packaged: true, resources: root })),
    ...(await missingDigests(root)),
  ];
  if (publisher.competingDashboardSha256 === gameDataDigests.competingDashboardSha256) {
    missing.push(
      `${PUBLISHER}: competingDashboardSha256, the SHA-256 digest of the dashboard that ours may set aside, or ""`,
    );
  }
  if (!normalizeManifestVersion(recordIn(root, `${RESOURCES}/${VERSIONS}`).sdkmod_version)) {
    missing.push(`${RESOURCES}/${VERSIONS}: sdkmod_version, the version of the mod Plovrin`);
  }
  const files = [...standIns.keys()].filter((path) => !isReal(root, path));
  return [...missing, ...files.map((path) => `${join(RESOURCES, path)}: the real file`)];
}
