export { raritySettingsHandlers } from "./rarity_settings_store.ts";
