/** The last that the host has said by itself, for phones to ask for. */

import type { DesktopEventRow, News } from "../../shared/desktop_api.ts";

const MOST_ROWS = 80;

/** By their names on the page, the notifications that phones get. */
const CHANNELS: Readonly<Record<string, string>> = {
  onUpdateState: "app:updateState",
  onDataCatalogProgress: "app:dataCatalogProgress",
  onDataCatalogRefreshed: "app:dataCatalogRefreshed",
};

export function createEventRing() {
  const rows: DesktopEventRow[] = [];
  let sequence = 0;
  return {
    publish(notification: string, payload: unknown): void {
      const channel = Object.hasOwn(CHANNELS, notification) && CHANNELS[notification];
      if (!channel) return;
      rows.push({ sequence: ++sequence, channel, payload });
      if (rows.length > MOST_ROWS) rows.shift();
    },
    /** What has come after the phone's cursor. */
    since: (cursor: unknown = 0): News => ({
      cursor: sequence,
      events: typeof cursor === "number" ? rows.filter((row) => row.sequence > cursor) : [],
    }),
  };
}
