export { showWholeAnswer } from "./requests.ts";
export { currentVersionInfo } from "./versions.ts";
