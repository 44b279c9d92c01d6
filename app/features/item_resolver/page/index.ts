export type { SerialCardRow } from "../shared/serial_cards.ts";
export { enrichBl4EntriesOffline, enrichInventoryEntriesOffline } from "./enrich_entries.ts";
export { resolveOfflineCardMap, resolveOfflineRows } from "./offline_cards.ts";
