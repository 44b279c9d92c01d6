export type {
  CatalogFileReply,
  CatalogSource,
  DataCatalogRefreshResult,
  DataCatalogStatus,
} from "./data_catalogs.ts";
