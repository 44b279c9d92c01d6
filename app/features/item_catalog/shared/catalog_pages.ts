/** The order of the catalog, and its pages. */

import { numberOf } from "../../../shared/loose_values.ts";
import type { CodeCatalogEntry } from "./code_catalog.ts";

const CATALOG_PAGE_SIZE = 25;

const { compare } = new Intl.Collator();

const voteCount = ({ catalog_parameters }: CodeCatalogEntry): number =>
  numberOf(catalog_parameters.votes) ?? 0;

/** The most votes first; a part of the sorted entries needs no sorting of its own. */
export const sortItemsByVotes = (entries: readonly CodeCatalogEntry[]): CodeCatalogEntry[] =>
  entries
    .map((entry) => ({ entry, votes: voteCount(entry) }))
    .sort((a, b) => b.votes - a.votes || compare(a.entry.name, b.entry.name))
    .map(({ entry }) => entry);

export interface CatalogPage<Item> {
  pageItems: Item[];
  total: number;
  /** At least 1. */
  totalPages: number;
  /** From 1; the last one when there are not so many. */
  page: number;
  /** The place of its first item, from 0. */
  start: number;
}

export function catalogPageSlice<Item>(items: readonly Item[], wanted: number): CatalogPage<Item> {
  const total = items.length;
  const totalPages = Math.max(1, Math.ceil(total / CATALOG_PAGE_SIZE));
  const page = Math.min(Math.max(1, wanted), totalPages);
  const start = (page - 1) * CATALOG_PAGE_SIZE;
  return { pageItems: items.slice(start, start + CATALOG_PAGE_SIZE), total, totalPages, page, start };
}
