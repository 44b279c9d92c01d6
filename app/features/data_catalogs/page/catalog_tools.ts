/** The data that is renewed without a new version: how it is, and what was downloaded of it. */

import { type HostRequest, wireHostRequests } from "../../../page/actions/host_requests.ts";
import { attempt } from "../../../page/attempt.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { formatBytes } from "../../../shared/format_bytes.ts";
import { showWholeAnswer } from "../../updates/page/index.ts";
import type { DataCacheInfo } from "../shared/data_catalogs.ts";
import { wireCatalogControls } from "./catalog_controls.ts";

const els = elementGroup({
  dataCacheSummary: "p",
  dataCatalogDetail: "p",
  dataCatalogSummary: "span",
  refreshDataCatalogsBtn: "button",
});

function renderDataCacheInfo({ ok, message, fileCount, bytes, path }: DataCacheInfo): void {
  if (!ok) setLine(els.dataCacheSummary, message || "Catalog cache check failed.", "bad");
  else if (fileCount) {
    setLine(els.dataCacheSummary, `${fileCount} downloaded cache file(s) · ${formatBytes(bytes)} · ${path}`);
  } else {
    setLine(
      els.dataCacheSummary,
      `Catalog cache is empty. Bundled offline data remains available. · ${path}`,
    );
  }
}

const requests: readonly HostRequest[] = [
  {
    button: "#dataCacheOpenBtn",
    begins: "Opening the cache folder...",
    ask: () => zorv.openDataCacheFolder(),
    done: "Opened downloaded catalog cache folder.",
    take: refreshDataCacheInfo,
  },
  {
    button: "#dataCacheClearBtn",
    question: () => ({
      title: "Clear Catalog Cache",
      text: "Clear downloaded BL4/catalog cache?\n\nSaved bookmarks, favorites, presets, and backups are not affected. Bundled offline catalogs remain available.",
      confirm: "Clear Catalog Cache",
    }),
    begins: "Clearing the catalog cache...",
    ask: () => zorv.clearDataCatalogCache(),
    done: "Downloaded catalog cache cleared. Refresh Catalogs to download current data again.",
    isBrief: true,
    take: refreshDataCacheInfo,
  },
];

async function refreshDataCacheInfo(): Promise<void> {
  renderDataCacheInfo(await zorv.getDataCacheInfo());
}

export const catalogTools = {
  name: "catalog tools",
  wire() {
    wireHostRequests(requests);
    wireCatalogControls({
      refresh: els.refreshDataCatalogsBtn,
      detail: els.dataCatalogDetail,
      tell: (text, kind) => setLine(els.dataCatalogSummary, text, kind),
      take({ manifest: _, ...result }) {
        showWholeAnswer(result);
        void attempt("catalog cache check failed", refreshDataCacheInfo, console.warn);
      },
    });
  },
  load: refreshDataCacheInfo,
} satisfies PageFeature;
