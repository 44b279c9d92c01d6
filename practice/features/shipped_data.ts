import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { ItemPool } from "../../app/features/item_pools/shared/item_pools.ts";
import type { TravelMap, TravelStation } from "../../app/features/travel/shared/places.ts";

const CATALOGS = "external_app/v22_parts_codes_fixed/resources";

/** The game knows what the application offers, also where somebody has put the real game's data in its place. */
const shipped = (path: string) => JSON.parse(readFileSync(join("app/resources", path), "utf8"));

export const knownActors = (): string[] => shipped("dev_spawner_catalog.json").categories.All;
export const knownPools = (): ItemPool[] => shipped(`${CATALOGS}/item_pools.json`);
export const knownMaps = (): TravelMap[] => shipped(`${CATALOGS}/travelmaps_flat.json`).maps;
export const knownStations = (): TravelStation[] => shipped(`${CATALOGS}/travelstations.json`).stations;
