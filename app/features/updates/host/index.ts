export { createSelfUpdate, probeUpdater } from "./self_update.ts";
