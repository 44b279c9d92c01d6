/** The controls with which a tab renews the data catalogs, and where it tells how they are. */

import { attempt } from "../../../page/attempt.ts";
import { whileDisabled } from "../../../page/controls/buttons.ts";
import { type Kind, setTexts } from "../../../page/controls/lines.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { messageOf } from "../../../shared/errors.ts";
import type {
  DataCatalogProgressEvent,
  DataCatalogRefreshResult,
  DataCatalogStatus,
} from "../shared/data_catalogs.ts";

/** One refresh serves all of them. */
const refreshButtons = () => [...document.querySelectorAll<HTMLButtonElement>("[data-refresh-catalogs]")];

interface CatalogControls {
  refresh: HTMLButtonElement;
  /** Says how the data is at any time, whoever renews it. */
  detail: HTMLElement;
  /** Says how the refresh went that was asked for here. */
  tell(text: string, kind: Kind): void;
  /** Gets all that came of it. */
  take?(result: DataCatalogRefreshResult): void;
}

export function wireCatalogControls({ refresh, detail, tell, take = () => {} }: CatalogControls): void {
  const statuses = newestAnswers();
  const show = (text: string, ...first: string[]): void =>
    setTexts(detail, [...first, `Data catalogs: ${text}`], "");

  async function applyDataCatalogStatusUi(): Promise<void> {
    const status = await statuses.wait(zorv.getDataCatalogStatus());
    if (!status?.ok) return;
    const { offline, message = "" } = status.lastRefresh ?? {};
    show(catalogDetail(status), ...(offline ? [message] : []));
  }
  const showStatus = () => attempt("data catalog status failed", applyDataCatalogStatusUi, console.warn);

  refresh.addEventListener("click", () =>
    whileDisabled(refreshButtons(), () => refreshZorvDataCatalogs({ tell, take })),
  );
  zorv.onDataCatalogProgress((event) => {
    // A status from before this step would replace it.
    statuses.drop();
    const text = progressText(event);
    if (text) show(text);
  });
  zorv.onDataCatalogRefreshed(showStatus);
  void showStatus();
}

async function refreshZorvDataCatalogs({
  tell,
  take,
}: Required<Pick<CatalogControls, "tell" | "take">>): Promise<void> {
  tell("Getting the newest lists...", "");
  try {
    const result = await zorv.refreshDataCatalogs();
    tell(result.message || "Data catalog refresh finished.", kindOf(result));
    take(result);
  } catch (error) {
    tell(`Data catalog refresh failed: ${messageOf(error)}`, "bad");
  }
}

function kindOf({ ok, soft, offline }: DataCatalogRefreshResult): Kind {
  if (!ok) return "bad";
  return soft || offline ? "warning" : "ok";
}

const progressText = ({ phase, message, id }: DataCatalogProgressEvent): string =>
  message || (phase === "download" ? `Downloading ${id}...` : "");

/** How the data is, in a line. */
function catalogDetail({
  lastRefresh,
  cachedManifest,
  bundledManifest,
  cachedCount,
  knownFileCount,
}: DataCatalogStatus): string {
  const { dataVersion, checkedAt, updatedCount = 0, skippedCount = 0, failedCount = 0 } = lastRefresh ?? {};
  const manifest = cachedManifest ?? bundledManifest;
  return [
    `Version ${dataVersion || manifest?.data_version_label || "unknown"}`,
    checkedAt && `last check ${new Date(checkedAt).toLocaleString()}`,
    `updated ${updatedCount}`,
    `unchanged ${skippedCount}`,
    `failed ${failedCount}`,
    `cache ${cachedCount}/${knownFileCount}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
