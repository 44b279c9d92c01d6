import { createHash } from "node:crypto";
import { KNOWN_FILES, type KnownFile } from "../../app/features/data_catalogs/host/known_files.ts";

/** Invented, as the data is. */
export const GAME_BUILD = "1000001";

/** Of these, a copy from an older build of the game never takes the place of a newer one. */
const FROM_GAME: readonly KnownFile[] = [
  ...(["travelstations", "travelmaps", "item_pools", "qeb_parts_map"] as const),
  ...(["challenge_catalog", "dev_spawner_catalog"] as const),
];

const KINDS: Record<string, string> = { "tutorial_copy.json": "json_copy" };

/** Describes the data as it ships, and as it may be published: each file lies beside the manifest then. */
export function catalogManifest(files: ReadonlyMap<string, string>) {
  const ids = new Map<string, KnownFile>(
    Object.entries(KNOWN_FILES).map(([id, name]) => [name, id as KnownFile]),
  );
  return {
    schema_version: 1,
    data_version: "1.0.0",
    data_version_label: "data-v1.0.0",
    published_at: "2026-01-15T00:00:00.000Z",
    files: [...files].map(([name, text]) => {
      const id = ids.get(name);
      return {
        id: id ?? name.replace(/\.json$/, ""),
        path: name,
        url: name,
        sha256: createHash("sha256").update(text).digest("hex"),
        bytes: Buffer.byteLength(text),
        kind: KINDS[name] ?? "catalog_json",
        ...(id && FROM_GAME.includes(id) && { game_build: GAME_BUILD }),
      };
    }),
  };
}
