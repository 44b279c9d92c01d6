import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { jobsInThreads } from "../../../host/thread_job.ts";
import { type CatalogPlaces, publishedManifest } from "../../data_catalogs/host/index.ts";
import type { catalogJobs } from "./catalog_jobs.ts";
import { createItemCatalog } from "./item_catalog.ts";

const JOB_MS = 60_000;

/** `changed` tells others to forget what they have read from the catalog. */
export function itemCatalog(
  { services, pythonTools, built }: HostCore,
  places: CatalogPlaces,
  changed: () => void,
) {
  const { handlers, ...catalog } = createItemCatalog({
    places,
    pythonTools,
    changed,
    publishedManifest: publishedManifest(services.downloads),
    sites: services,
    runJob: jobsInThreads<typeof catalogJobs>(built("item_catalog.js"), JOB_MS),
  });
  return { ...catalog, handlers: [handlers] } satisfies HostFeature & typeof catalog;
}
