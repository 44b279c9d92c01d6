export { movementSettingsHandlers } from "./movement_settings_store.ts";
