import { mkdir, stat } from "node:fs/promises";
import { folderEntries } from "../../../host/files/entries.ts";
import type { DataCacheInfo } from "../shared/data_catalogs.ts";
import type { CatalogPlaces } from "./places.ts";

/** What was downloaded to replace the catalogs that ship with the application. */
export async function dataCacheInfo({ cache, codeSiteCache }: CatalogPlaces): Promise<DataCacheInfo> {
  await mkdir(cache, { recursive: true });
  const cached = (await folderEntries(cache)).filter(({ stats }) => stats.isFile());
  const sizes = [...cached.map(({ stats }) => stats.size), ...(await sizeOf(codeSiteCache))];
  return {
    ok: true,
    path: cache,
    fileCount: sizes.length,
    bytes: sizes.reduce((sum, size) => sum + size, 0),
    message: sizes.length
      ? `${sizes.length} downloaded catalog cache file(s) found.`
      : "Downloaded catalog cache is empty; bundled offline data remains available.",
  };
}

/** Nothing while there is none. */
async function sizeOf(path: string): Promise<number[]> {
  const found = await stat(path).catch(() => undefined);
  return found ? [found.size] : [];
}
