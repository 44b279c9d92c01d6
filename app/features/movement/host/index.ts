import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { movementSettingsHandlers } from "./movement_settings_store.ts";

export const movement = ({ profile }: HostCore): HostFeature => ({
  handlers: [movementSettingsHandlers(profile)],
});
