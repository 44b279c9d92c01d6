import { packageNames } from "../../app/features/updates/host/platform_release_updater/release_feed.ts";
import { sha256 } from "../../app/shared/sha256.ts";

const PACKAGE_BYTES = 256 * 1024;

/**
 * The packages of a release and the feed that declares them, by their paths on the server. Packages that are not given,
 * by their names, are no more than files of some size.
 */
export async function releaseFiles(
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
