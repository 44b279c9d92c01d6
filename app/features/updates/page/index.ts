export { showWholeAnswer } from "./requests.ts";
export { currentVersionInfo, isGameReady } from "./versions.ts";
