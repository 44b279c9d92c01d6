import "../features/failure_reporting/shared/failure_reporting.ts";
import "../shared/bridge.ts";
import "../shared/links.ts";
import "../shared/window.ts";

declare global {
  /** The host's operations; in place before the page's first script. */
  const zorv: ZorvApi;
}
