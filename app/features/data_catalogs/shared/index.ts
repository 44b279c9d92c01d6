export type {
  CatalogSource,
  DataCacheInfo,
  DataCatalogRefreshResult,
} from "./data_catalogs.ts";
export { applyTutorialCopyOverlay } from "./tutorial_overlay.ts";
