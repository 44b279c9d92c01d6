import { mkdir, readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import type { DataCacheInfo } from "../shared/saved_data.ts";

/** What was downloaded to replace the catalogs that ship with the application. */
export async function dataCacheInfo(profile: string): Promise<DataCacheInfo> {
  const folder = join(profile, "zorv_data");
  await mkdir(folder, { recursive: true });
  const entries = await readdir(folder, { withFileTypes: true });
  const cached = entries.filter((entry) => entry.isFile()).map(({ name }) => join(folder, name));
  const sizes = (await Promise.all([...cached, join(profile, "bl4_qeb_codes.json")].map(sizeOf))).flat();
  return {
    ok: true,
    path: folder,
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
