export { loadResourceJson } from "./load_resource.ts";
