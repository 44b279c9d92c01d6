import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { log } from "../../../host/log.ts";
import { chosenAddress } from "../../../host/services/service_addresses.ts";
import { dataCatalogNotifications } from "../shared/data_catalogs.ts";
import { createDataCatalogs, manifestUrls } from "./data_catalogs.ts";
import { dataFileHandlers } from "./data_files.ts";
import { catalogPlaces } from "./places.ts";

export { dataCacheInfo } from "./cache_info.ts";
export { publishedManifest } from "./data_catalogs.ts";
export { KNOWN_FILES, type KnownFile } from "./known_files.ts";
export {
  type CatalogFileMap,
  type LocalCopy,
  loadBundledManifest,
  resolveCatalogFileMap,
} from "./local_copy.ts";
export { type CatalogPlaces, catalogPlaces, rollSiteCacheFile } from "./places.ts";

/** Whoever reads the catalogs, or keeps files of his own beside them. */
interface CatalogReaders {
  /** Settles when no list of rolls is being written. */
  settleRolls(): Promise<unknown>;
  /** New files have come. */
  refreshed(): void;
  /** What was read before is gone. */
  cleared(): void;
}

export function dataCatalogs(core: HostCore, { settleRolls, refreshed, cleared }: CatalogReaders) {
  const { packaged, profile, appResources, services } = core;
  const places = catalogPlaces(profile, appResources);
  const notify = core.notifier.speaker(dataCatalogNotifications);
  const catalogs = createDataCatalogs({
    places,
    manifestUrls: manifestUrls(places, services.downloads, {
      packaged,
      chosen: Boolean(chosenAddress("downloads")),
    }),
    progress: (event) => notify("onDataCatalogProgress", event),
    refreshed(result) {
      if (result.updated?.length) refreshed();
      notify("onDataCatalogRefreshed", result);
    },
    othersDone: settleRolls,
    cleared,
  });
  return {
    places,
    handlers: [catalogs.handlers, dataFileHandlers(places)],
    async opened() {
      const { message } = await catalogs.softRefreshDataCatalogs({ quiet: true });
      log(message, "[ZORV Data Catalogs]");
    },
  } satisfies HostFeature & { places: unknown };
}
