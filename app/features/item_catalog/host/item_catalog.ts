/** The catalog of item codes, for the page, the phone and the pictures of cards. */

import { handlersOf } from "../../../host/operation_registry.ts";
import type { PythonTools } from "../../../host/python/python_tools.ts";
import { messageOf } from "../../../shared/errors.ts";
import { PackedReply } from "../../../shared/packed_reply.ts";
import { type CatalogPlaces, resolveCatalogFileMap } from "../../data_catalogs/host/index.ts";
import { type CodeCatalogResult, codeCatalogOperations } from "../shared/code_catalog.ts";
import { codeSitePaths } from "../shared/code_site.ts";
import type { RunCatalogJob } from "./catalog_threads.ts";
import type { CatalogFiles } from "./load_catalog.ts";
import { bl4PartsBreakdown } from "./parts_breakdown.ts";

export interface ItemCatalogOptions {
  places: CatalogPlaces;
  /** The origin of the code site. */
  codeSite: string;
  runJob: RunCatalogJob;
  pythonTools: Pick<PythonTools, "runExternalPythonJson">;
}

export function createItemCatalog({ places, codeSite, runJob, pythonTools }: ItemCatalogOptions) {
  const page = new URL(codeSitePaths.codesPage, codeSite).href;

  const filesNow = async (): Promise<CatalogFiles> => ({
    places,
    copies: await resolveCatalogFileMap(places),
  });

  async function load(more: Partial<CodeCatalogResult> = {}) {
    return new PackedReply<CodeCatalogResult>(await runJob("packCatalog", await filesNow(), page, more));
  }

  return {
    /** The codes that a list has a picture of. */
    picturedCodes: async () => runJob("picturedCodes", await filesNow(), page),

    handlers: handlersOf(codeCatalogOperations, {
      loadBl4Catalog: () => load().catch(refusal),
      refreshQebCatalog: () => refusal("The code site is not asked yet."),
      refreshVazaridedCatalog: () => refusal("The roll site is not asked yet."),
      bl4PartsBreakdown: (_context, serial) => bl4PartsBreakdown(pythonTools, serial),
    }),
  };
}

const refusal = (error: unknown) => ({ ok: false as const, message: messageOf(error) });
