/** The catalog of item codes, for the page, the phone and the pictures of cards. */

import { stat } from "node:fs/promises";
import { handlersOf } from "../../../host/operation_registry.ts";
import type { PythonTools } from "../../../host/python/python_tools.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { PackedReply } from "../../../shared/packed_reply.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import {
  type CatalogPlaces,
  type LocalCopy,
  loadBundledManifest,
  resolveCatalogFileMap,
  rollSiteCacheFile,
} from "../../data_catalogs/host/index.ts";
import type { PictureSites } from "../../item_cards/shared/index.ts";
import {
  type CodeCatalogResult,
  codeCatalogOperations,
  type PartsBreakdownReply,
} from "../shared/code_catalog.ts";
import type { RunCatalogJob } from "./catalog_jobs.ts";
import { codesPage, refreshCodeSite } from "./code_site.ts";
import { createRollSite } from "./roll_site.ts";

interface ItemCatalogOptions {
  places: CatalogPlaces;
  /** The manifest of the published data catalogs. */
  publishedManifest: string;
  /** Their addresses. */
  sites: PictureSites;
  runJob: RunCatalogJob;
  pythonTools: Pick<PythonTools, "runExternalPythonJson">;
  /** Others must forget what they have read from the catalog. */
  changed(): void;
}

export function createItemCatalog(options: ItemCatalogOptions) {
  const { places, publishedManifest, sites, runJob, pythonTools, changed } = options;
  const { codeSite, rollSite } = sites;
  const page = codesPage(codeSite);

  const files = async () => ({ places, copies: await resolveCatalogFileMap(places), rollSite });

  let readings = 0;

  /** With what else the page is told. */
  async function load(more: Partial<CodeCatalogResult> = {}) {
    const told = { ...more, reading: ++readings };
    return new PackedReply<CodeCatalogResult>(await runJob("packCatalog", await files(), page, told));
  }

  const refreshCodes = sharedRun(async () => {
    const { qeb_codes } = (await files()).copies;
    const manifest = await loadBundledManifest(places, publishedManifest);
    // The copy that the shipped manifest names must not take the place of anything that has been sent since.
    const isNews = await isOlder(qeb_codes, manifest?.published_at);
    const snapshot = isNews ? manifest?.files.find(({ id }) => id === "qeb_codes") : undefined;
    const copies = { file: places.codeSiteCache, inUse: qeb_codes.path };
    const refreshed = await refreshCodeSite({ codeSite, snapshot, ...copies, runJob });
    changed();
    return refreshed;
  });

  const rolls = createRollSite({ site: rollSite, file: rollSiteCacheFile(places), runJob, changed });

  async function loadWithRolls() {
    const warnings = await rolls.syncWhenDue().then(
      () => [],
      (error) => [`Vazarided refresh failed: ${messageOf(error)}`],
    );
    return load({ warnings });
  }

  let given: Promise<unknown> = Promise.resolve();

  function give(catalog: ReturnType<typeof load>) {
    const reply = catalog.catch(refusal);
    given = Promise.all([given, reply]).then(() => {});
    return reply;
  }

  return {
    /**
     * For whoever deletes the lists: settles when all who have asked for the roll site's codes have them. The code site's
     * list needs none of this: it is replaced whole, whenever it comes.
     */
    settleRolls: () => given,
    /** For whoever has deleted these lists. */
    forget: rolls.forget,

    publishedImages: async () => runJob("publishedImages", await files(), page, sites),

    /** What the lists call these codes. Those that have no name there are missing, and all are when nothing can be read. */
    catalogNames: (serials: readonly string[]): Promise<Record<string, string>> =>
      files()
        .then((found) => runJob("namesOf", found, page, serials))
        .catch(() => ({})),

    handlers: handlersOf(codeCatalogOperations, {
      loadBl4Catalog: () => give(loadWithRolls()),
      refreshQebCatalog: () => refreshCodes().then(load).catch(refusal),
      refreshVazaridedCatalog: () => give(rolls.syncVazarided().then(load)),
      bl4PartsBreakdown: (_context, serial) => bl4PartsBreakdown(pythonTools, serial),
    }),
  };
}

async function isOlder({ path, source }: LocalCopy, published = ""): Promise<boolean> {
  const isSent = path && ["qeb_live_cache", "cache"].includes(source);
  return !isSent || (await stat(path)).mtimeMs < Date.parse(published);
}

const refusal = (error: unknown) => ({ ok: false as const, message: messageOf(error) });

const LIMIT_MS = 20_000;

const BREAKDOWN = `import json, sys
from external_serial_tools import serial_parts_breakdown_for_value
try:
    print(json.dumps({"ok": True, "breakdown": serial_parts_breakdown_for_value(sys.stdin.read())}))
except Exception as error:
    print(json.dumps({"ok": False, "message": str(error), "breakdown": ""}))`;

/** The parts of an item, in words. */
const bl4PartsBreakdown = (
  { runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">,
  serial: unknown,
): Promise<PartsBreakdownReply> => runExternalPythonJson(BREAKDOWN, textOf(serial), LIMIT_MS);
