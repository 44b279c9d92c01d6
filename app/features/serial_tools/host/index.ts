import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { serialToolsHandlers } from "./serial_tools_operations.ts";

export const serialTools = ({ pythonTools }: HostCore): HostFeature => ({
  handlers: [serialToolsHandlers(pythonTools)],
});
