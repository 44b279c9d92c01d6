import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { raritySettingsHandlers } from "./rarity_settings_store.ts";

export const rarity = ({ profile }: HostCore): HostFeature => ({
  handlers: [raritySettingsHandlers(profile)],
});
