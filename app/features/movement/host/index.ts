import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { MOVEMENT_SETTINGS_FILENAME, movementSettingsHandlers } from "./movement_settings_store.ts";

export const movement = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "movementSettings", label: "Movement Presets", fileName: MOVEMENT_SETTINGS_FILENAME }],
  handlers: [movementSettingsHandlers(profile)],
});
