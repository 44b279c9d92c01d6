/** What the maker's download server tells of the newest release, and what we take of it. */

import { askService } from "../../../../host/services/ask_service.ts";
import { foreignJson } from "../../../../host/services/foreign_json.ts";
import { recordOf, recordsOf } from "../../../../shared/loose_values.ts";
import type { LocalReleaseManifest, ReleaseAsset, ReleaseInfo } from "../../shared/release.ts";

const TIME_LIMIT_MS = 30_000;
const LARGEST_FEED = 1024 * 1024;
const LARGEST_PACKAGE = 2 ** 31;

const VERSION = /^(0|[1-9]\d*)(\.(0|[1-9]\d*)){2}$/;

const PACKAGES: Readonly<Record<string, readonly [installer: string, portable: string]>> = {
  linux: ["ZORV-Installer-{tag}-linux-x64.AppImage", "ZORV-Portable-{tag}-linux-x64.tar.gz"],
  win32: ["ZORV-Installer-{tag}.exe", "ZORV-Portable-{tag}-win-x64.zip"],
};

/** Whose release it is to be. */
export interface ReleaseSource {
  /** The download server's address. */
  downloads: string;
  /** Where people get a release. */
  downloadPage: string;
  platform?: NodeJS.Platform;
  /** Whether the application runs from an AppImage. */
  appImage?: boolean;
}

export const updateFeedUrl = (downloads: string): string =>
  new URL("/updates/bl4/latest.json", downloads).href;

/** The installer's name and the portable archive's; undefined where there are none for the platform. */
export const packageNames = (tag: string, platform: NodeJS.Platform) =>
  PACKAGES[platform]?.map((name) => name.replace("{tag}", tag)) as [string, string] | undefined;

/** Every release has a folder of its own. The feed names no addresses, so that it can't lead elsewhere. */
const packageUrl = (downloads: string, tag: string, name: string): string =>
  new URL(`/zorv-${tag}/${name}`, downloads).href;

export async function fetchRelease(source: ReleaseSource): Promise<ReleaseInfo> {
  const { reply, body } = await askService(updateFeedUrl(source.downloads), {
    headers: { Accept: "application/json" },
    redirect: "error",
    withinMs: TIME_LIMIT_MS,
    largest: LARGEST_FEED,
  });
  if (!reply.ok) throw new Error(`ZORV update feed request failed (${reply.status}).`);
  return releaseInfo(foreignJson(body.toString()), source);
}

/** Throws unless the feed is sound in all that concerns the platform. */
export function releaseInfo(feed: unknown, source: ReleaseSource): ReleaseInfo {
  const { downloads, downloadPage, platform = process.platform } = source;
  const { appImage = Boolean(process.env.APPIMAGE) } = source;
  const { schema_version: schema, version, assets } = recordOf(feed);
  if (schema !== 1 || typeof version !== "string" || !VERSION.test(version) || !Array.isArray(assets)) {
    throw new Error("The ZORV update feed did not return a valid stable release.");
  }
  const tag = `v${version}`;
  const names = packageNames(tag, platform);
  if (!names) throw new Error("This platform has no ZORV release package.");
  const [installer, portable] = names.map((name) => {
    const { digest, size } = declared(recordsOf(assets), name);
    return { name, size, digest, browser_download_url: packageUrl(downloads, tag, name) };
  }) as [ReleaseAsset, ReleaseAsset];
  const selected = platform === "linux" && !appImage ? portable : installer;
  return { version, tag, installer, portable, selected, releaseUrl: downloadPage };
}

function declared(assets: Record<string, unknown>[], name: string): Pick<ReleaseAsset, "digest" | "size"> {
  const [asset, ...others] = assets.filter((asset) => asset.name === name);
  if (!asset || others.length) throw new Error(`Release must contain exactly one ${name}.`);
  const { sha256, size } = asset;
  const isSound =
    typeof sha256 === "string" &&
    /^[0-9a-f]{64}$/i.test(sha256) &&
    typeof size === "number" &&
    Number.isInteger(size) &&
    size >= 1 &&
    size <= LARGEST_PACKAGE;
  if (!isSound) throw new Error(`Invalid update digest or size for ${name}.`);
  return { digest: `sha256:${sha256.toLowerCase()}`, size };
}

/** The release in the words of a build's own manifest, so that the two can be compared. */
export const asManifest = ({ version, releaseUrl, selected, installer, portable }: ReleaseInfo) =>
  ({
    package_version: version,
    app_version: version,
    desktop_version: version,
    sdkmod_version: version,
    resources_version: version,
    release_url: releaseUrl,
    download_url: selected.browser_download_url,
    desktop_installer_download_url: installer.browser_download_url,
    manual_zip_download_url: portable.browser_download_url,
  }) satisfies LocalReleaseManifest;
