/** The roll site's catalog. Of all that the site has sent, the newest copy that was whole is kept. */

import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { RunCatalogJob } from "./catalog_jobs.ts";
import type { RollSitePlace } from "./kept_rolls.ts";

const CATALOG = "/api/v1/catalog";
const LIMITS = { withinMs: 15_000, largest: 32 * 1024 * 1024 };
const CHECKED_EVERY_MS = 300_000;

/** The time until which the site wants no questions; 0 when it doesn't say. */
function pauseUntil(retryAfter: string): number {
  const until = /^\d+$/.test(retryAfter) ? Date.now() + Number(retryAfter) * 1000 : Date.parse(retryAfter);
  return Number.isNaN(new Date(until).getTime()) ? 0 : until;
}

interface RollSiteOptions extends RollSitePlace {
  runJob: RunCatalogJob;
  /** There are other codes now. */
  changed(): void;
}

export function createRollSite({ site, file, runJob, changed }: RollSiteOptions) {
  const address = new URL(CATALOG, site).href;
  let checkedAt = Number.NEGATIVE_INFINITY;
  let pausedUntil = 0;

  /** `refreshed` is how many codes the site has now. */
  async function refreshVazaridedCatalog(): Promise<{ unchanged: boolean; refreshed: number }> {
    checkedAt = Date.now();
    if (pausedUntil > Date.now()) {
      throw new Error(`Vazarided requested a pause until ${new Date(pausedUntil).toISOString()}.`);
    }
    const kept = await runJob("keptRolls", { site, file });
    const headers = { Accept: "application/json", ...(kept?.etag && { "If-None-Match": kept.etag }) };
    const { reply, body } = await askService(address, { headers, redirect: "error", ...LIMITS });
    if (reply.status === 304 && kept) return { unchanged: true, refreshed: kept.count };
    if (!reply.ok) {
      pausedUntil = pauseUntil(reply.headers.get("Retry-After") ?? "");
      throw new Error(`Vazarided refresh returned HTTP ${reply.status}.`);
    }
    const { contents, count } = await runJob("readRollAnswer", body, reply.headers.get("ETag") ?? "", site);
    await queueSettingsWrite(file, () => writeFileWhole(file, contents));
    changed();
    return { unchanged: false, refreshed: count };
  }

  const syncVazarided = sharedRun(refreshVazaridedCatalog);

  return {
    syncVazarided,
    /** For whoever loads the catalog: the site is asked once in five minutes. */
    async syncWhenDue(): Promise<void> {
      const isDue = Date.now() - checkedAt >= CHECKED_EVERY_MS;
      if (isDue || syncVazarided.current()) await syncVazarided();
    },
    /** For whoever has deleted what was kept. */
    forget(): void {
      checkedAt = Number.NEGATIVE_INFINITY;
    },
  };
}
