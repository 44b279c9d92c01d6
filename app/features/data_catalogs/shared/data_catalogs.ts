/**
 * The data that the application ships and that its maker may renew without a new version: lists of item codes, places,
 * item pools, actors, the words of the tours.
 */

import {
  forPageAndPhone,
  type HostResult,
  notification,
  type PageMethods,
  type PageSubscriptions,
} from "../../../shared/page_api.ts";

/** One file of them, as a manifest describes it. */
export interface DataCatalogEntry {
  id: string;
  /** Its name in every folder. */
  path: string;
  url: string;
  /** Where else it may be had; may be empty. */
  raw_url: string;
  /** In hexadecimal, lower case. */
  sha256: string;
  /** 0 when the manifest doesn't say. */
  bytes: number;
  schema_version: number;
  primary_url: string;
  notes: string;
  kind: "catalog_json" | "json_copy" | "markdown_doc";
  min_app_version: string;
  /** The game's build that the data was taken from, in digits; empty when it belongs to none. */
  game_build: string;
}

export interface DataCatalogManifest {
  schema_version: number;
  data_version: string;
  data_version_label: string;
  published_at: string;
  min_app_version: string;
  files: DataCatalogEntry[];
  assets: DataCatalogEntry[];
  /** All of them, each path once. */
  downloadables: DataCatalogEntry[];
}

/** A step of a refresh, as it happens. */
export interface DataCatalogProgressEvent {
  phase: "manifest" | "download" | "file" | "saved";
  message?: string;
  id?: string;
  path?: string;
  kind?: string;
  /** From 1. */
  index?: number;
  total?: number;
  bytes?: number;
  /** From 1. */
  attempt?: number;
  /** The same: phones may go by either name. */
  attemptHint?: number;
}

export interface FailedCatalogFile {
  id: string;
  message: string;
}

export interface DataCatalogRefreshResult extends HostResult {
  /** Something is missing, but there is data to go on with. */
  soft?: boolean;
  /** The server could not be reached. */
  offline?: boolean;
  /** Nobody has asked for it: it ran at the start. */
  quiet: boolean;
  message: string;
  manifest?: DataCatalogManifest;
  manifestUrl?: string;
  dataVersion?: string;
  publishedAt?: string;
  warnings?: string[];
  /** By their ids, as the next ones. */
  updated?: string[];
  skipped?: string[];
  failed?: FailedCatalogFile[];
  cacheDir?: string;
  checkedAt: string;
}

/** What is kept of the last refresh. */
export interface DataCatalogRefreshSummary {
  ok: boolean;
  soft: boolean;
  offline: boolean;
  quiet: boolean;
  message: string;
  dataVersion: string;
  publishedAt: string;
  manifestUrl: string;
  updatedCount: number;
  skippedCount: number;
  failedCount: number;
  updated: string[];
  skipped: string[];
  failed: FailedCatalogFile[];
  warnings: string[];
  checkedAt: string;
  cacheDir: string;
}

export type CatalogSource = "cache" | "bundled" | "missing" | "qeb_live_cache";

export interface CatalogFileStatus {
  fileName: string;
  cached: boolean;
  path: string | null;
  bytes: number;
  sha256: string;
  resolvedSource: CatalogSource;
  resolvedPath: string | null;
}

export interface ManifestSummary {
  data_version: string;
  data_version_label: string;
  published_at: string;
  file_count: number;
}

export interface DataCatalogStatus extends HostResult {
  cacheDir: string;
  cachedCount: number;
  knownFileCount: number;
  lastRefresh: DataCatalogRefreshSummary | null;
  statusLine: string;
  cachedManifest: ManifestSummary | null;
  bundledManifest: ManifestSummary | null;
  /** By the ids of the known files. */
  files: Record<string, CatalogFileStatus>;
}

/** The content of one file; whoever reads it knows its form. */
export interface CatalogFileReply<Data = unknown> extends HostResult {
  name?: string;
  data?: Data;
  source?: CatalogSource;
  path?: string;
}

/** Other words for the steps of the tours; nothing but `title` and `body` is ever taken from it. */
export interface TutorialCopy {
  schema_version: number;
  kind: string;
  min_app_version: string;
  /** The page's layout that it was written for; empty for none. */
  layout: "workspace" | "classic" | "";
  layout_revision: number;
  notes: string;
  /** By the tour's id. */
  tours: Record<string, unknown>;
}

export interface DataCacheInfo extends HostResult {
  path: string;
  fileCount: number;
  bytes: number;
  message: string;
}

export const dataCatalogOperations = {
  refreshDataCatalogs: forPageAndPhone<
    [options?: { quiet?: boolean; retries?: number }],
    DataCatalogRefreshResult
  >(),
  clearDataCatalogCache: forPageAndPhone<[], DataCacheInfo>(),
  getDataCatalogStatus: forPageAndPhone<[], DataCatalogStatus | (HostResult & { ok: false })>(),
};

export const dataFileOperations = {
  readResourceJson: forPageAndPhone<[name: string], CatalogFileReply>(),
  readDevSpawnerCatalog: forPageAndPhone<[], CatalogFileReply>(),
  getTutorialCopy: forPageAndPhone<[], CatalogFileReply<TutorialCopy>>(),
};

export const dataCatalogNotifications = {
  onDataCatalogProgress: notification<DataCatalogProgressEvent>(),
  onDataCatalogRefreshed: notification<DataCatalogRefreshResult>(),
};

declare global {
  interface ZorvApi
    extends PageMethods<typeof dataCatalogOperations & typeof dataFileOperations>,
      PageSubscriptions<typeof dataCatalogNotifications> {}
}
