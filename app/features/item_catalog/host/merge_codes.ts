/** The lists know many of the same codes. In the catalog each code stands once, with what all of them say. */

import { createHash } from "node:crypto";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { idOfCode, NO_NAMES } from "./code_entry.ts";
import { sortedUnique } from "./loose_fields.ts";
import { isModded } from "./word_tables.ts";

/** What stands where a list says nothing. */
const FILLERS: readonly unknown[] = [undefined, null, "", ...NO_NAMES, "UNCHECKED"];

/** The first one counts, and the other fills its gaps. */
function filled<Fields extends object>(first: Fields, later: Fields): Fields {
  const said = Object.entries(first).filter(([, value]) => !FILLERS.includes(value));
  return { ...later, ...Object.fromEntries(said) };
}

function merged(first: CodeCatalogEntry, later: CodeCatalogEntry): CodeCatalogEntry {
  const entry = filled(first, later);
  const isAnyModded = [first, later].some((one) => isModded(one.listing) || isModded(one.classification));
  return {
    ...entry,
    ...(isAnyModded && { classification: "Modded" }),
    tags: sortedUnique([...first.tags, ...later.tags]),
    aliases: sortedUnique([...first.aliases, ...later.aliases]),
    decoded_identity: filled(first.decoded_identity, later.decoded_identity),
    catalog_parameters: filled(first.catalog_parameters, later.catalog_parameters),
    sources: sortedUnique([...first.sources, ...later.sources]),
    source_urls: filled(first.source_urls, later.source_urls),
  };
}

/** Given the entries of the most trusted list first. */
export function mergeBySerial(entries: readonly CodeCatalogEntry[]): CodeCatalogEntry[] {
  const codes = new Map<string, CodeCatalogEntry>();
  for (const entry of entries) {
    const first = codes.get(entry.serial);
    codes.set(entry.serial, first ? merged(first, entry) : entry);
  }
  return withOwnIds([...codes.values()]);
}

/** Ids that differed in case or punctuation alone have become the same one, and would be chosen together. */
function withOwnIds(entries: readonly CodeCatalogEntry[]): CodeCatalogEntry[] {
  const seen = new Set<string>();
  const shared = new Set(entries.filter(({ id }) => seen.has(id) || !seen.add(id)).map(({ id }) => id));
  return entries.map((entry) => {
    const [prefix = ""] = entry.id.split(":", 1);
    return shared.has(entry.id) ? { ...entry, id: idOfCode(prefix, entry.serial) } : entry;
  });
}

/** Says of a picture that it was made for exactly this code. */
export const withCardPicture = (entry: CodeCatalogEntry): CodeCatalogEntry =>
  entry.image_url
    ? {
        ...entry,
        vazarided_card_url: entry.image_url,
        image_serial_hash: createHash("sha256").update(entry.serial).digest("hex"),
      }
    : entry;
