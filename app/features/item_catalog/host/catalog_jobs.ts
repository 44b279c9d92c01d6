/** What would keep the host from answering. Each runs in a thread of its own. */

import { gzipSync } from "node:zlib";
import type { CodeCatalogResult } from "../shared/code_catalog.ts";
import { parseQebCatalogText } from "./code_site_rows.ts";
import { type CatalogFiles, loadBl4Catalog } from "./load_catalog.ts";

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
    const entries = catalog.entries.map(({ aliases, raw_id, source_file, ...entry }) => entry);
    const reply = { ...catalog, ...more, entries, warnings: [...catalog.warnings, ...warnings] };
    return gzipSync(JSON.stringify(reply), { level: 1 }).toString("base64");
  },

  /** The codes that a list has a picture of. */
  async picturedCodes(files: CatalogFiles, page: string) {
    const { entries } = await loadBl4Catalog(files, page);
    return entries
      .filter(({ image_url }) => image_url)
      .map(({ serial, name, image_url, vazarided_card_url, image_serial_hash }) => ({
        ...{ serial, name, image_url, vazarided_card_url, image_serial_hash },
      }));
  },

  /** What is kept of the code site's answer, as the content of its file. */
  async readSiteAnswer(answer: Uint8Array, source: string, page: string) {
    const entries = parseQebCatalogText(new TextDecoder().decode(answer), page);
    const updated = Math.floor(Date.now() / 1000);
    const kept = { version: QEB_CACHE_VERSION, updated, source, entries };
    return { count: entries.length, text: `${JSON.stringify(kept, null, 2)}\n` };
  },
};

export type CatalogJobs = typeof catalogJobs;
