import type { PlacementReport } from "../page_protocol.ts";

const WATCH_MS = 250;

/**
 * Tells where the window is whenever that changes. The browser announces resizes but no moves, and once the
 * window has closed it is too late to ask: so the page keeps an eye on it and reports a last time as it goes.
 */
export function watchPlacement(report: (placement: PlacementReport) => void): void {
  let last = "";
  const look = (): void => {
    const placement: PlacementReport = [screenX, screenY, outerWidth, outerHeight];
    const now = `${placement} ${document.visibilityState}`;
    if (now === last) return;
    last = now;
    report(placement);
  };
  for (const event of ["resize", "pagehide", "visibilitychange", "fullscreenchange"]) {
    addEventListener(event, look, true);
  }
  setInterval(look, WATCH_MS);
  look();
}
