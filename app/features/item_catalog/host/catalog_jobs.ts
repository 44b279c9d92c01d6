/** What would keep the host from answering. Each runs in a thread of its own. */

import { gzipSync } from "node:zlib";
import { readWholeText } from "../../../host/files/held_files.ts";
import { foreignJson } from "../../../host/services/foreign_json.ts";
import type { RunJob } from "../../../host/thread_job.ts";
import { noneIfMissing } from "../../../shared/errors.ts";
import { recordsOf } from "../../../shared/loose_values.ts";
import type { PictureSites } from "../../item_cards/shared/index.ts";
import type { CodeCatalogResult } from "../shared/code_catalog.ts";
import { NO_NAMES, serialOf } from "./code_entry.ts";
import { codesInList, codesInText } from "./code_site_rows.ts";
import { type RollSitePlace, readVazaridedCatalog } from "./kept_rolls.ts";
import { type CatalogFiles, entriesFromJson, loadBl4Catalog } from "./load_catalog.ts";
import type { Row } from "./loose_fields.ts";
import { publishedImages } from "./published_images.ts";
import { catalogRows } from "./roll_site_rows.ts";

/** Its readers take it in any version, and as a list of rows alone. */
const QEB_CACHE_VERSION = 6;

export const catalogJobs = {
  /** The catalog as a `PackedReply` holds it, with what else its reader is told. */
  async packCatalog(
    files: CatalogFiles,
    page: string,
    { warnings = [], ...more }: Partial<CodeCatalogResult>,
  ): Promise<string> {
    const catalog = await loadBl4Catalog(files, page);
    const sources = Object.entries(files.copies).map(([id, { source }]) => [id, source]);
    const reply = {
      ...catalog,
      warnings: [...catalog.warnings, ...warnings],
      catalogSources: Object.fromEntries(sources),
      ...more,
    };
    return gzipSync(JSON.stringify(reply), { level: 1 }).toString("base64");
  },

  async publishedImages(files: CatalogFiles, page: string, sites: PictureSites) {
    const { entries } = await loadBl4Catalog(files, page);
    return publishedImages(entries, await codeSiteRows(files), sites);
  },

  /** What the lists call these codes; the others are missing. */
  async namesOf(files: CatalogFiles, page: string, serials: readonly string[]) {
    const { entries } = await loadBl4Catalog(files, page, new Set(serials));
    const named = entries.filter(({ name }) => !NO_NAMES.includes(name));
    return Object.fromEntries(named.map(({ serial, name }) => [serial, name]));
  },

  /** What is kept of the code site's answer, as the contents of its file. `inUse` is the copy of its list until now. */
  async readSiteAnswer(answer: Uint8Array, source: string, page: string, inUse?: string) {
    const text = textOf(answer);
    const list = codesInList(text, page);
    const codes = list ?? codesInText(text, page);
    // A text doesn't say what its codes are, nor which others are gone.
    const entries = list ?? (await withKnownCodes(codes, inUse));
    const updated = Math.floor(Date.now() / 1000);
    const kept = { version: QEB_CACHE_VERSION, updated, source, entries };
    return {
      count: codes.length,
      isList: list !== undefined,
      contents: Buffer.from(`${JSON.stringify(kept, null, 2)}\n`),
    };
  },

  /** What the roll site wants to know of the copy that is kept. */
  async keptRolls(place: RollSitePlace) {
    const kept = await readVazaridedCatalog(place);
    return kept && { etag: kept.etag, count: kept.entries.length };
  },

  /** What is kept of the roll site's answer, as the contents of its file. */
  async readRollAnswer(answer: Uint8Array, etag: string, site: string) {
    const snapshot = foreignJson(textOf(answer));
    const { entries } = catalogRows(snapshot, etag, site);
    return { count: entries.length, contents: Buffer.from(JSON.stringify({ snapshot, etag })) };
  },
};

export type RunCatalogJob = RunJob<typeof catalogJobs>;

const textOf = (answer: Uint8Array): string => new TextDecoder().decode(answer);

const codeSiteRows = ({ places }: CatalogFiles): Promise<unknown[]> => rowsIn(places.codeSiteCache);

async function rowsIn(file: string): Promise<unknown[]> {
  const text = await readWholeText(file).catch(noneIfMissing);
  return entriesFromJson(JSON.parse(text ?? "[]"));
}

async function withKnownCodes(codes: readonly Row[], inUse?: string): Promise<Row[]> {
  const known = recordsOf(inUse && (await rowsIn(inUse).catch(() => [])));
  const serials = new Set(known.map((row) => serialOf(row).serial));
  return [...known, ...codes.filter((row) => !serials.has(serialOf(row).serial))];
}
