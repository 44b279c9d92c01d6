export { createSelfUpdate, type SelfUpdate } from "./self_update.ts";
export { autoUpdaterGate } from "./updater_availability.ts";
