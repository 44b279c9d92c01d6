import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { inventorySnapshotHandlers, SNAPSHOT_FILENAME } from "./inventory_snapshot_store.ts";

export const inventory = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "inventorySnapshot", label: "Saved Inventory", fileName: SNAPSHOT_FILENAME }],
  handlers: [inventorySnapshotHandlers(profile)],
});
