export { wireCatalogControls } from "./catalog_controls.ts";
export { loadResourceJson } from "./load_resource.ts";
