/** The item codes of all lists, as one catalog. */

import type { PackedReply } from "../../../shared/packed_reply.ts";
import { forPageAndPhone, forPageOnly, type HostResult, type PageMethods } from "../../../shared/page_api.ts";
import type { CatalogSource } from "../../data_catalogs/shared/index.ts";

/** One item code, with what the lists say of it. What they don't say is an empty text. */
export interface CodeCatalogEntry {
  /** The same at every load. */
  id: string;
  name: string;
  /** Always a code that begins with "@U". */
  serial: string;
  source: string;
  listing: string;
  category: string;
  type: string;
  character_class: string;
  manufacturer: string;
  dlc: string;
  rarity: string;
  creator: string;
  classification: string;
  /** "PASS", "FAIL", "ERROR" or "UNCHECKED"; lists may bring words of their own. */
  brevane_validator: string;
  brevane_validator_detail: string;
  url: string;
  image_url: string;
  deserialized: string;
  item_level: number | null;
  tags: string[];
  notes: string;
  decoded_identity: Record<string, unknown>;
  /** What the site's own pages show and sort by, such as `votes`, as it came. */
  catalog_parameters: Record<string, unknown>;
  /** Every list that has this code. */
  sources: string[];
  /** The code's page on each of them. */
  source_urls: Record<string, string>;
  /** What the lists call it. */
  aliases: string[];
  /** As its list has it. */
  raw_id: string;
  source_file: string;
  /** The picture of exactly this code; valid only with the digest of the code that it was taken of. */
  vazarided_card_url?: string;
  image_serial_hash?: string;
}

/** What the filters of the catalog may offer. */
export interface CatalogFilters {
  sources: string[];
  listings: string[];
  types: string[];
  manufacturers: string[];
  rarities: string[];
  creators: string[];
  dlcs: string[];
  levels: string[];
  brevaneResults: string[];
}

interface CatalogCounts {
  vazarided: number;
  lootlemon: number;
  qeb: number;
  custom: number;
  merged: number;
  duplicatesCollapsed: number;
  multiSource: number;
}

export interface CodeCatalogResult extends HostResult {
  ok: true;
  entries: CodeCatalogEntry[];
  counts: CatalogCounts;
  filters: CatalogFilters;
  warnings: string[];
  /** Rises with each reading of the lists: an older one may arrive after a newer one. */
  reading?: number;
  catalogSources?: Record<string, CatalogSource>;
  /** How many rows a site has just sent. */
  refreshed?: number;
  /** The site had nothing new. */
  unchanged?: boolean;
  cachePath?: string;
  source?: string;
}

type Failed = HostResult & { ok: false; message: string };

export type CodeCatalogReply = CodeCatalogResult | Failed;

type PackedCatalogReply = PackedReply<CodeCatalogResult> | Failed;

export interface PartsBreakdownReply extends HostResult {
  breakdown?: string;
}

export const codeCatalogOperations = {
  loadBl4Catalog: forPageAndPhone<[], PackedCatalogReply>(),
  refreshQebCatalog: forPageAndPhone<[], PackedCatalogReply>(),
  refreshVazaridedCatalog: forPageOnly<[], PackedCatalogReply>(),
  bl4PartsBreakdown: forPageAndPhone<[serial: string], PartsBreakdownReply>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof codeCatalogOperations> {}
}
