import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { RARITY_SETTINGS_FILENAME, raritySettingsHandlers } from "./rarity_settings_store.ts";

export const rarity = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "raritySettings", label: "Rarity Presets", fileName: RARITY_SETTINGS_FILENAME }],
  handlers: [raritySettingsHandlers(profile)],
});
