/** All that the catalog says of a code, in the order in which it is read. */

import { textOf } from "../../../shared/loose_values.ts";
import type { CatalogItem } from "./known_items.ts";
import { verdictOf } from "./verdict.ts";

export interface Fact {
  label: string;
  value: string;
  /** The label itself is none of the page's words. */
  isData?: boolean;
}

const joined = (parts: readonly string[] = []): string => parts.filter(Boolean).join(", ");
const lines = (parts: readonly string[] = []): string => parts.join(" | ");

const FACTS: Readonly<Record<string, (item: CatalogItem) => string>> = {
  Source: ({ source }) => source,
  Listing: ({ listing }) => listing,
  Classification: ({ classification }) => classification,
  "Brevane Result": (item) => verdictOf(item).label,
  Type: ({ type }) => type,
  Class: ({ character_class }) => character_class,
  Manufacturer: ({ manufacturer }) => manufacturer,
  Rarity: ({ rarity }) => rarity,
  Element: ({ element, damage_type }) => textOf(element, damage_type),
  Creator: ({ creator }) => creator,
  "Item Level": ({ item_level }) => textOf(item_level) || "Unknown",
  Sources: ({ sources }) => joined(sources),
  Tags: ({ tags }) => joined(tags),
  "Red text": ({ red_text }) => lines(red_text),
  Perks: ({ perk_lines }) => lines(perk_lines),
};

const asText = (value: unknown): string => textOf(value) || JSON.stringify(value);

/** What a list leaves out is left out here as well. */
export function factsOf(item: CatalogItem): Fact[] {
  const { source_urls, image_url, notes, catalog_parameters, decoded_identity } = item;
  const parameters = Object.keys(catalog_parameters).length ? JSON.stringify(catalog_parameters) : "";
  return [
    ...Object.entries(FACTS).map(([label, read]) => ({ label, value: read(item) })),
    ...Object.entries(source_urls).map(([source, value]) => ({ label: `${source} URL`, value })),
    { label: "Image URL", value: image_url },
    { label: "Notes", value: notes },
    { label: "Catalog parameters", value: parameters },
    ...Object.entries(decoded_identity).map(([label, value]) => ({
      label,
      value: asText(value),
      isData: true,
    })),
  ].filter(({ value }) => value);
}
