/** The files that have a reader, by the names that reports and maps give them. Every list of them keeps this order. */
export const KNOWN_FILES = {
  lootlemon: "Plovrin_lootlemon_codes.json",
  custom_bl4_codes: "custom_bl4_codes.json",
  qeb_codes: "Plovrin_qeb_codes.json",
  travelstations: "travelstations.json",
  travelmaps: "travelmaps_flat.json",
  item_pools: "item_pools.json",
  qeb_parts_map: "qeb_parts_map.json",
  shiny_serials: "shiny_serials.json",
  challenge_catalog: "challenge_catalog.json",
  dev_spawner_catalog: "dev_spawner_catalog.json",
} as const;

export type KnownFile = keyof typeof KNOWN_FILES;
