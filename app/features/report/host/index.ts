import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { reportHandlers } from "./report_operations.ts";

export const report = ({ userLanguage }: HostCore): HostFeature => ({
  handlers: [reportHandlers(userLanguage.choosePath)],
});
