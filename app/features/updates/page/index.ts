export { currentVersionInfo } from "./versions.ts";
