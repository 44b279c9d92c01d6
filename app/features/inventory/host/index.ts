import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { inventorySnapshotHandlers } from "./inventory_snapshot_store.ts";

export const inventory = ({ profile }: HostCore): HostFeature => ({
  handlers: [inventorySnapshotHandlers(profile)],
});
