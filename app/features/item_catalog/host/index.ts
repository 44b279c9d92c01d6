export { createCatalogThreads } from "./catalog_threads.ts";
export { createItemCatalog } from "./item_catalog.ts";
