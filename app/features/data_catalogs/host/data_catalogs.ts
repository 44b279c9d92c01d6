import { rm } from "node:fs/promises";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { namesIn } from "../../../host/files/entries.ts";
import { onceFree, removeFile } from "../../../host/files/held_files.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { OutOfTime } from "../../../host/services/ask_service.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  type DataCacheInfo,
  type DataCatalogProgressEvent,
  type DataCatalogRefreshResult,
  dataCatalogOperations,
} from "../shared/data_catalogs.ts";
import { dataCacheInfo } from "./cache_info.ts";
import { type CatalogPlaces, MANIFEST } from "./places.ts";
import { refreshRemoteDataCatalogs } from "./refresh.ts";
import { getDataCatalogStatus } from "./status.ts";

const ATTEMPTS = 3;

/** Where the files are published, with their manifest. */
export const publishedManifest = (downloads: string): string =>
  new URL(`/zorv-data/${MANIFEST}`, downloads).href;

/**
 * Where a manifest is looked for. A run from source has no need of a server, unless one was named: then only that one
 * can say what is new.
 */
export function manifestUrls(
  { docsDataDir }: CatalogPlaces,
  downloads: string,
  { packaged, chosen }: { packaged: boolean; chosen: boolean },
): string[] {
  const server = publishedManifest(downloads);
  if (packaged || chosen) return [server];
  return [pathToFileURL(join(docsDataDir, MANIFEST)).href, server];
}

interface DataCatalogsSettings {
  places: CatalogPlaces;
  /** Where a manifest is looked for, in this order. */
  manifestUrls: readonly string[];
  progress(event: DataCatalogProgressEvent): void;
  refreshed(result: DataCatalogRefreshResult): void;
  /** Settles when no other feature is writing to the caches. */
  othersDone(): Promise<unknown>;
  /** Others must forget what they have read from the caches. */
  cleared(): void;
  /** So long may a download that hangs hold up the next one, or whoever clears the cache. */
  patienceMs?: number;
}

interface RefreshOptions {
  quiet?: boolean;
  retries?: number;
}

export function createDataCatalogs(settings: DataCatalogsSettings) {
  const { places, progress, refreshed, othersDone, cleared, patienceMs = 5000 } = settings;
  /** What writes to the cache does so alone. */
  const inTurn = createJobQueue(1);
  let stop = new AbortController();

  /** Never fails: the result says what went wrong. */
  async function softRefreshDataCatalogs(options?: RefreshOptions): Promise<DataCatalogRefreshResult> {
    const { quiet, retries } = recordOf(options);
    const attempts = Number.isFinite(retries) ? Number(retries) : ATTEMPTS;
    const refresh = {
      places,
      manifestUrls: settings.manifestUrls,
      progress,
      quiet: Boolean(quiet),
      attempts,
      patienceMs,
      stop: stop.signal,
    };
    const result = await inTurn(() => refreshRemoteDataCatalogs(refresh)).catch(
      (error): DataCatalogRefreshResult => ({
        ok: false,
        soft: true,
        quiet: refresh.quiet,
        message: messageOf(error),
        checkedAt: new Date().toISOString(),
      }),
    );
    refreshed(result);
    return result;
  }

  async function clearDataCatalogCache(): Promise<DataCacheInfo> {
    await othersDone();
    try {
      // The folder itself stays: the player may have it open, and Windows gives its name free only after that.
      for (const name of await namesIn(places.cache)) {
        const path = join(places.cache, name);
        await onceFree(path, () => rm(path, { recursive: true, force: true }));
      }
      await removeFile(places.codeSiteCache);
    } finally {
      // Some of it may be gone even after a failure.
      cleared();
    }
    const message = "Downloaded catalog cache cleared. Saved settings were not changed.";
    return { ...(await dataCacheInfo(places)), message };
  }

  /** What a slow server still sends would be deleted at once. */
  async function clearInTurn(): Promise<DataCacheInfo> {
    const refreshes = stop;
    stop = new AbortController();
    const end = () => refreshes.abort(new OutOfTime("The catalog cache was cleared meanwhile."));
    const limit = setTimeout(end, patienceMs);
    return inTurn(() => {
      clearTimeout(limit);
      return clearDataCatalogCache();
    });
  }

  return {
    softRefreshDataCatalogs,
    handlers: handlersOf(dataCatalogOperations, {
      refreshDataCatalogs: (_context, options) => softRefreshDataCatalogs(options),
      clearDataCatalogCache: clearInTurn,
      getDataCatalogStatus: () =>
        getDataCatalogStatus(places).catch((error) => ({ ok: false as const, message: messageOf(error) })),
    }),
  };
}
