import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { WALKTHROUGH_FILENAME, walkthroughSettingsHandlers } from "./walkthrough_store.ts";

export const tours = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "walkthroughSettings", label: "Walkthrough Prefs", fileName: WALKTHROUGH_FILENAME }],
  handlers: [walkthroughSettingsHandlers(profile)],
});
