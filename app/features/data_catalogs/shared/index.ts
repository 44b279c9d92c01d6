export type {
  CatalogFileReply,
  CatalogSource,
  DataCacheInfo,
  DataCatalogRefreshResult,
  DataCatalogStatus,
} from "./data_catalogs.ts";
export { applyTutorialCopyOverlay, type TourWords } from "./tutorial_overlay.ts";
