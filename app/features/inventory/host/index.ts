export { inventorySnapshotHandlers } from "./inventory_snapshot_store.ts";
