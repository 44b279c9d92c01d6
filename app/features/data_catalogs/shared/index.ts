export type {
  CatalogSource,
  DataCacheInfo,
  DataCatalogRefreshResult,
} from "./data_catalogs.ts";
