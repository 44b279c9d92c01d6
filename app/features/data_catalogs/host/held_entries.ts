import { writeFileWhole } from "../../../host/files/write_whole.ts";
import type { DataCatalogEntry, DataCatalogManifest } from "../shared/data_catalogs.ts";
import { withAssets } from "./manifest.ts";
import { type CatalogPlaces, cachedManifestFile } from "./places.ts";

export type HeldEntries = ReturnType<typeof heldEntries>;

const byPath = (entries: readonly DataCatalogEntry[] = []) =>
  new Map(entries.map((entry) => [entry.path, entry]));

/** What the cache holds: its manifest describes these files and no others, under the name of the newest one. */
export function heldEntries(newest: DataCatalogManifest, cached?: DataCatalogManifest) {
  const files = byPath(cached?.files);
  const assets = byPath(cached?.assets);
  const amongFiles = byPath(newest.files);
  return {
    add(entry: DataCatalogEntry): void {
      const [list, other] = amongFiles.has(entry.path) ? [files, assets] : [assets, files];
      list.set(entry.path, entry);
      other.delete(entry.path);
    },
    async write(places: CatalogPlaces): Promise<void> {
      if (files.size === 0) return;
      const lists = { files: [...files.values()], assets: [...assets.values()] };
      const held = { ...newest, ...lists, downloadables: withAssets(lists.files, lists.assets) };
      await writeFileWhole(cachedManifestFile(places), `${JSON.stringify(held, null, 2)}\n`);
    },
  };
}
