/** A manifest names the files of the data catalogs, and what each must be. It comes from elsewhere. */

import { basename, parse } from "node:path";
import { numberOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { DataCatalogEntry, DataCatalogManifest } from "../shared/data_catalogs.ts";
import { CONTROL_FILES } from "./places.ts";

const KINDS = ["catalog_json", "json_copy", "markdown_doc"] as const;

/** Data alone is taken, never a program. */
const PROGRAMS: readonly string[] = [
  ".js",
  ".mjs",
  ".cjs",
  ".py",
  ".exe",
  ".dll",
  ".so",
  ".dylib",
  ".sdkmod",
  ".bat",
  ".cmd",
  ".ps1",
  ".sh",
];

/** Addresses in it may be relative to `address`, where it came from. Throws when it is of no use. */
export function normalizeManifest(raw: unknown, address?: string): DataCatalogManifest {
  if (!isRecord(raw)) throw new Error("Catalog manifest is not an object.");
  if (!Array.isArray(raw.files) || raw.files.length === 0) throw new Error("Catalog manifest has no files.");
  const entriesOf = (list: unknown) =>
    recordsOf(list).flatMap((entry) => normalizeManifestEntry(entry, address) ?? []);
  const files = entriesOf(raw.files);
  if (files.length === 0) throw new Error("Catalog manifest has no usable files.");
  const assets = [...entriesOf(raw.assets), ...entriesOf(raw.packs)];
  const version = textOf(raw.data_version, "0.0.0");
  return {
    schema_version: numberOf(raw.schema_version) || 1,
    data_version: version,
    data_version_label: textOf(raw.data_version_label, `data-v${version}`),
    published_at: textOf(raw.published_at),
    min_app_version: textOf(raw.min_app_version),
    files,
    assets,
    downloadables: withAssets(files, assets),
  };
}

/** Of several assets with the same path the first one counts, and a file before any. */
export function withAssets(
  files: readonly DataCatalogEntry[],
  assets: readonly DataCatalogEntry[],
): DataCatalogEntry[] {
  const taken = new Set(files.map(({ path }) => path));
  return [...files, ...assets.filter(({ path }) => !taken.has(path) && taken.add(path))];
}

function normalizeManifestEntry(
  raw: Record<string, unknown>,
  address?: string,
): DataCatalogEntry | undefined {
  const path = basename(textOf(raw.path));
  const url = addressIn(address, textOf(raw.url));
  const sha256 = textOf(raw.sha256).toLowerCase();
  const kind = KINDS.find((known) => known === textOf(raw.kind, KINDS[0]));
  if (!mayBeCached(path) || !url || !sha256 || !kind) return undefined;
  const build = textOf(raw.game_build);
  return {
    id: textOf(raw.id, parse(path).name),
    path,
    url,
    raw_url: addressIn(address, textOf(raw.raw_url)),
    sha256,
    bytes: numberOf(raw.bytes) ?? 0,
    schema_version: numberOf(raw.schema_version) || 1,
    primary_url: textOf(raw.primary_url),
    notes: textOf(raw.notes),
    kind,
    min_app_version: textOf(raw.min_app_version),
    game_build: /^\d+$/.test(build) ? build : "",
  };
}

function mayBeCached(name: string): boolean {
  // Windows takes names in any case, and drops the dots and blanks at their end.
  const plain = name.toLowerCase().replace(/[. ]+$/, "");
  return plain !== "" && !CONTROL_FILES.includes(plain) && !PROGRAMS.some((ending) => plain.endsWith(ending));
}

/** An address in the manifest from `manifest`; empty when it may not be used. */
function addressIn(manifest: string | undefined, given: string): string {
  if (!given || !manifest || !URL.canParse(given, manifest)) return given;
  const address = new URL(given, manifest);
  // Whoever publishes data must not choose what is read on this computer.
  return isFileAddress(address.href) && !isFileAddress(manifest) ? "" : address.href;
}

export const isFileAddress = (address: string): boolean => address.startsWith("file:");

export const entryFor = (manifest: DataCatalogManifest | undefined, path: string) =>
  manifest?.downloadables.find((entry) => entry.path === path);

/** Without a build, data belongs to no state of the game. Builds may have more digits than a number keeps. */
const buildOf = (entry: DataCatalogEntry | undefined): bigint => BigInt(entry?.game_build || 0);

/** Whether data is from an older build of the game than what is there. */
export const isOlderGameBuild = (
  candidate: DataCatalogEntry | undefined,
  present: DataCatalogEntry | undefined,
): boolean => buildOf(candidate) < buildOf(present);

export const hasGameBuild = (entry: DataCatalogEntry | undefined): boolean => buildOf(entry) > 0n;
