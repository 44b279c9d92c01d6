import type { HostFeature } from "../../../host/host_feature.ts";
import { reportHandlers } from "./report_operations.ts";

export const report = (): HostFeature => ({ handlers: [reportHandlers()] });
