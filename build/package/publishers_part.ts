/** What only its publisher has for a release. The repository has stand-ins for that, which merely have the right form. */

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { normalizeManifestVersion } from "../../app/features/updates/host/release_manifest.ts";
import { sha256File } from "../../app/host/files/sha256_file.ts";
import type { Publisher } from "../../app/host/services/publisher.ts";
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

/** Whoever writes the publisher's file anew may leave one out. */
const PAGES: Record<Exclude<keyof Publisher, `${string}Sha256`>, true> = {
  homePage: true,
  donationPage: true,
  twitchPage: true,
  youtubePage: true,
  toolsPage: true,
  editorAuthorPage: true,
  downloadPage: true,
  supportPage: true,
  phonePage: true,
  sdkArchive: true,
  sdkProject: true,
  sdkLicense: true,
  sdkGuide: true,
};

/** What earlier releases had. A first one has empty lists. */
const EARLIER = {
  earlierQuillarnSha256: ["__init__.py", "pyproject.toml", "LICENSE"],
  earlierGameFilesSha256: ["sdk", "pak", "companion"],
};

/** Reserved names, which belong to nobody. */
const NOBODYS = /(^|\.)(invalid|test|example|localhost|example\.(com|net|org))$/;

const isDigestList = (list: unknown): boolean =>
  Array.isArray(list) && list.every((digest) => /^[\da-f]{64}$/.test(String(digest)));

function leadsNowhere(address: unknown): boolean {
  const url = new URL(URL.canParse(String(address)) ? String(address) : "about:blank");
  return !/^https?:$/.test(url.protocol) || NOBODYS.test(url.hostname) || isOnThisComputer(url);
}

function missingAddresses(file: string, record: object): string[] {
  const names = Object.entries(record).flatMap(([name, address]) => (leadsNowhere(address) ? [name] : []));
  return names.length ? [`${file}: the addresses for ${names.join(", ")}`] : [];
}

/** All that is asked of a service lies at places of its own there: a folder in its address would be left out. */
function addressesWithFolder(services: Record<string, string>): string[] {
  const names = Object.entries(services).flatMap(([name, address]) =>
    new URL(address).pathname === "/" ? [] : [name],
  );
  return names.length ? [`services.json: without a folder, the addresses for ${names.join(", ")}`] : [];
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
  const content = existsSync(file) ? readFileSync(file) : Buffer.alloc(0);
  return content.length > 0 && !content.equals(Buffer.from(standIns.get(path) ?? ""));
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
  const pages = Object.keys(PAGES).map((name) => [name, publisher[name]]);
  const services = serviceAddresses({ packaged: true, resources: root });
  const missing = [
    ...missingAddresses(PUBLISHER, Object.fromEntries(pages)),
    ...missingAddresses("services.json", services),
    ...addressesWithFolder(services),
    ...(await missingDigests(root)),
  ];
  const competing = publisher.competingDashboardSha256;
  if (competing === gameDataDigests.competingDashboardSha256 || !/^([\da-f]{64})?$/.test(String(competing))) {
    missing.push(
      `${PUBLISHER}: competingDashboardSha256, the SHA-256 digest of the dashboard that ours may set aside, or ""`,
    );
  }
  for (const [name, files] of Object.entries(EARLIER)) {
    const lists = recordOf(publisher[name]);
    if (files.every((file) => isDigestList(lists[file]))) continue;
    missing.push(
      `${PUBLISHER}: ${name}, with a list of digests in small letters for each of ${files.join(", ")}`,
    );
  }
  if (!normalizeManifestVersion(recordIn(root, `${RESOURCES}/${VERSIONS}`).sdkmod_version)) {
    missing.push(`${RESOURCES}/${VERSIONS}: sdkmod_version, the version of the mod Plovrin`);
  }
  const files = [...standIns.keys()].filter((path) => !isReal(root, path));
  // Fails for one that was cut off on its way here.
  for (const path of standIns.keys()) if (path.endsWith(".json")) recordIn(root, join(RESOURCES, path));
  return [...missing, ...files.map((path) => `${join(RESOURCES, path)}: the real file`)];
}
