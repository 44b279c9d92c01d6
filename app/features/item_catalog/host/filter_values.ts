import { rowManufacturer } from "../shared/catalog_filters.ts";
import type { CatalogFilters, CodeCatalogEntry } from "../shared/code_catalog.ts";
import { rowDlcPacks } from "../shared/content_packs.ts";
import { sortedUnique } from "./loose_fields.ts";

/** What the catalog's filters can be set to. */
export function filterValues(entries: readonly CodeCatalogEntry[]): CatalogFilters {
  const all = (valuesOf: (entry: CodeCatalogEntry) => string | readonly string[]) =>
    sortedUnique(new Set(entries.flatMap(valuesOf)));
  const levels = new Set(entries.flatMap(({ item_level }) => item_level ?? []));
  return {
    sources: all(({ sources }) => sources),
    listings: all(({ listing, classification }) => [listing, classification]),
    types: all(({ type }) => type),
    manufacturers: all((entry) => rowManufacturer(entry) || entry.manufacturer),
    rarities: all(({ rarity }) => rarity),
    creators: all(({ creator }) => creator),
    dlcs: all(rowDlcPacks),
    levels: [...levels].sort((one, other) => one - other).map(String),
    brevaneResults: ["All", "Legit", "Modded", "Error", "Unchecked"],
  };
}
