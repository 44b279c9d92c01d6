export type {
  CatalogFileReply,
  CatalogSource,
  DataCacheInfo,
  DataCatalogRefreshResult,
  DataCatalogStatus,
} from "./data_catalogs.ts";
