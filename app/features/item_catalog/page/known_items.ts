/** What the codes themselves say of their items: lists leave much of it out. */

import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

export interface CatalogItem extends CodeCatalogEntry {
  element?: string;
  damage_type?: string;
  perk_lines?: string[];
  red_text?: string[];
}

const known = new WeakMap<CodeCatalogEntry, CatalogItem>();

export const itemOf = (entry: CodeCatalogEntry): CatalogItem => known.get(entry) ?? entry;

export const isKnown = (entry: CodeCatalogEntry): boolean => known.has(entry);

export const keepItem = (entry: CodeCatalogEntry, item: CatalogItem): unknown => known.set(entry, item);
