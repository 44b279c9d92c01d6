/**
 * The practice download server: it publishes data catalogs with their manifest, and the newest release of the
 * application. Tests tell it what to answer.
 */

import { basename } from "node:path";
import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { sha256 } from "../../app/shared/sha256.ts";
import { publishedFiles } from "../../build/catalog_data/files.ts";
import { catalogManifest } from "../../build/catalog_data/manifest.ts";
import { startLoopbackServer } from "./loopback_server.ts";

/**
 * - a number: refused with this status
 * - `silent`: begins, and never ends
 * - `falsified`: not what the manifest describes
 * - a promise: not before it is kept
 */
type DownloadAnswer = number | "silent" | "falsified" | Promise<void>;

const FOLDER = "/zorv-data/";
/** What makes a file another one. */
const ONE_BYTE = Buffer.from(" ");
const MANIFEST = "catalog_manifest.json";

/** Publishes what ships, unless it is given something else, by name. */
export async function startDownloadServer(published: ReadonlyMap<string, string> = publishedFiles) {
  const files = new Map(published);
  const answers = new Map<string, DownloadAnswer>();
  const asked: string[] = [];
  const released = new Map<string, string | Buffer>();

  const dataOf = (name: string) =>
    name === MANIFEST ? JSON.stringify(catalogManifest(files)) : files.get(name);

  const server = await startLoopbackServer(({ url = "" }, response) => {
    const name = basename(url);
    asked.push(name);
    const answer = answers.get(name);
    const content = url === FOLDER + name ? dataOf(name) : released.get(url);
    if (typeof answer === "number") response.writeHead(answer).end();
    else if (content === undefined) response.writeHead(404).end();
    else if (answer === "silent") response.write(content.slice(0, 10));
    else if (answer instanceof Promise) void answer.then(() => response.end(content));
    else response.end(answer === "falsified" ? Buffer.concat([Buffer.from(content), ONE_BYTE]) : content);
  });

  return {
    ...server,
    /** What it publishes; the manifest follows. */
    files,
    /** By file, until taken out. */
    answers,
    /** The files that were asked for, the first one first. */
    asked: asked as readonly string[],
    /** From now on, this is the newest release; those before it stay to be had. */
    async release(version: string, packages?: Readonly<Record<string, Buffer>>): Promise<void> {
      for (const [path, content] of await releaseFiles(version, packages)) released.set(path, content);
    },
  };
}

const PACKAGE_BYTES = 256 * 1024;

/**
 * The packages of a release and the feed that declares them, by their paths on the server. Packages that are not given,
 * by their names, are no more than files of some size.
 */
async function releaseFiles(
  version: string,
  given: Readonly<Record<string, Buffer>> = {},
): Promise<Map<string, string | Buffer>> {
  const tag = `v${version}`;
  const names = (["linux", "win32"] as const).flatMap((platform) => packageNames(tag, platform) ?? []);
  const packages = names.map((name) => ({
    name,
    content: given[name] ?? `${name}\n`.padEnd(PACKAGE_BYTES, "\0"),
  }));
  const assets = await Promise.all(
    packages.map(async ({ name, content }) => ({
      name,
      sha256: await sha256(content),
      size: content.length,
    })),
  );
  return new Map([
    ["/updates/bl4/latest.json", JSON.stringify({ schema_version: 1, version, assets })],
    ...packages.map(({ name, content }) => [`/zorv-${tag}/${name}`, content] as const),
  ]);
}
