/** Gets the manifest and its files, each with several attempts. */

import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { askService, OutOfTime, type Question } from "../../../host/services/ask_service.ts";
import { foreignJson } from "../../../host/services/foreign_json.ts";
import { sha256 } from "../../../shared/sha256.ts";
import type {
  DataCatalogEntry,
  DataCatalogManifest,
  DataCatalogProgressEvent,
} from "../shared/data_catalogs.ts";
import { digestOf } from "./files.ts";
import { isFileAddress, normalizeManifest } from "./manifest.ts";
import type { CatalogPlaces } from "./places.ts";

const RETRY_BASE_DELAY_MS = 400;

const QUESTIONS = {
  manifest: {
    headers: { Accept: "application/json,text/plain,*/*" },
    withinMs: 30_000,
    largest: 4 * 1024 * 1024,
  },
  file: {
    headers: { Accept: "application/octet-stream,application/json,*/*" },
    withinMs: 120_000,
    largest: 32 * 1024 * 1024,
  },
} satisfies Record<string, Question>;

/** So do networks answer that let nobody through yet. */
const ANOTHER_PAGE = "something else has answered, such as the log-in page of a Wi-Fi";

async function get(
  address: string,
  what: keyof typeof QUESTIONS,
  { stop, arriving }: Pick<Download, "stop" | "arriving">,
): Promise<Buffer> {
  if (isFileAddress(address)) return readFile(new URL(address));
  const { reply, body } = await askService(address, { ...QUESTIONS[what], stop, arriving });
  if (!reply.ok) throw new Error(`HTTP ${reply.status} from ${address}`);
  return body;
}

/** Attempts are counted from 1. Who has kept us waiting is not asked again. */
async function withRetries<Result>(
  attempts: number,
  attempt: (number: number) => Promise<Result>,
): Promise<Result> {
  for (let number = 1; ; number++) {
    try {
      return await attempt(number);
    } catch (error) {
      if (!(number < attempts) || error instanceof OutOfTime) throw error;
      await delay(RETRY_BASE_DELAY_MS * number);
    }
  }
}

export interface FetchedManifest {
  manifest: DataCatalogManifest;
  address: string;
}

/** From the first address that has one. */
export async function fetchRemoteManifest(
  addresses: readonly string[],
  { attempts, stop }: Pick<Download, "attempts" | "stop">,
): Promise<FetchedManifest> {
  let failure: unknown = new Error("Catalog manifest could not be loaded.");
  for (const address of addresses) {
    try {
      const answer = await withRetries(attempts, () => get(address, "manifest", { stop }));
      const manifest = foreignJson(answer.toString());
      if (manifest === undefined) throw new Error(ANOTHER_PAGE);
      return { manifest: normalizeManifest(manifest, address), address };
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

export interface Download {
  places: CatalogPlaces;
  attempts: number;
  /** So long the next file waits for one of which nothing arrives. */
  patienceMs: number;
  /** Ends whatever is still on its way. Its reason is an `OutOfTime`, so that nothing is asked again. */
  stop: AbortSignal;
  /** A part of the file has come. */
  arriving?: () => void;
  progress(event: DataCatalogProgressEvent): void;
}

export const downloadCatalogEntry = (entry: DataCatalogEntry, download: Download): Promise<Buffer> =>
  withRetries(download.attempts, async (attempt) => {
    const { places, progress } = download;
    const { id, path, bytes, sha256: expected } = entry;
    progress({ phase: "download", id, path, bytes, attempt, attemptHint: attempt });
    const content = (await shippedCopy(entry, places)) ?? (await getEntry(entry, download));
    const digest = await sha256(content);
    if (digest !== expected) {
      throw new Error(`sha256 mismatch for ${id}: expected ${inShort(expected)} got ${inShort(digest)}`);
    }
    return content;
  });

const inShort = (digest: string): string => `${digest.slice(0, 12)}…`;

/** What ships need not be downloaded. */
async function shippedCopy(
  { path, sha256: expected }: DataCatalogEntry,
  { shipped }: CatalogPlaces,
): Promise<Buffer | undefined> {
  for (const folder of shipped) {
    const copy = join(folder, path);
    if ((await digestOf(copy)) === expected) return readFile(copy);
  }
  return undefined;
}

async function getEntry({ url, raw_url }: DataCatalogEntry, download: Download): Promise<Buffer> {
  try {
    return await get(url, "file", download);
  } catch (error) {
    if (!raw_url || raw_url === url) throw error;
    return get(raw_url, "file", download);
  }
}
