import { mkdir, readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import type { DataCacheInfo } from "../shared/data_catalogs.ts";
import type { CatalogPlaces } from "./places.ts";

/** What was downloaded to replace the catalogs that ship with the application. */
export async function dataCacheInfo({ cache, codeSiteCache }: CatalogPlaces): Promise<DataCacheInfo> {
  await mkdir(cache, { recursive: true });
  const entries = await readdir(cache, { withFileTypes: true });
  const cached = entries.filter((entry) => entry.isFile()).map(({ name }) => join(cache, name));
  const sizes = (await Promise.all([...cached, codeSiteCache].map(sizeOf))).flat();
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

/** Nothing for a file that has gone: a refresh may be replacing the cache right now. */
async function sizeOf(path: string): Promise<number[]> {
  const found = await stat(path).catch(() => undefined);
  return found ? [found.size] : [];
}
