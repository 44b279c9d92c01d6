import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { type CatalogPlaces, publishedManifest } from "../../data_catalogs/host/index.ts";
import { createCatalogThreads } from "./catalog_threads.ts";
import { createItemCatalog } from "./item_catalog.ts";

/** `changed` tells others to forget what they have read from the catalog. */
export function itemCatalog(
  { services, pythonTools, built }: HostCore,
  places: CatalogPlaces,
  changed: () => void,
) {
  const { handlers, ...catalog } = createItemCatalog({
    ...{ places, pythonTools, changed },
    publishedManifest: publishedManifest(services.downloads),
    sites: services,
    runJob: createCatalogThreads(built("item_catalog.js")),
  });
  return { ...catalog, handlers: [handlers] } satisfies HostFeature & typeof catalog;
}
