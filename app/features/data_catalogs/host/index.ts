export { dataCacheInfo } from "./cache_info.ts";
export { createDataCatalogs, manifestUrls, publishedManifest } from "./data_catalogs.ts";
export { dataFileHandlers } from "./data_files.ts";
export { KNOWN_FILES, type KnownFile } from "./known_files.ts";
export { type CatalogFileMap, loadBundledManifest, resolveCatalogFileMap } from "./local_copy.ts";
export { type CatalogPlaces, catalogPlaces, rollSiteCacheFile } from "./places.ts";
