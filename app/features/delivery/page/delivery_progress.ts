/** How far the items are that the game is handing out, whoever has ordered them. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { renderSharedBulkProgress } from "../../../page/bulk_progress/bulk_progress.ts";
import { bulkJobVisible } from "../../../page/bulk_progress/describe_progress.ts";
import type { GameJob, StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import type { SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { describeSerialBulk, serialDeliveryMessage } from "./describe_delivery.ts";
import { hasOpenOrders } from "./orders.ts";

/** The end of a delivery stays in sight until the player has seen it. */
const END_SEEN_MS = 5000;

const deliveryState = stateSlice({
  /** What the bar shows: in the end, for a while, a delivery that has reached its end. */
  serialDelivery: {} as SerialDeliveryProgress,
  /** The last one in the activity log; undefined until the game has told of any. */
  serialDeliveryLastMessage: undefined as string | undefined,
});

/** In the last moment the game tells nothing any more of a delivery that ends well. */
const endOf = (progress: SerialDeliveryProgress): SerialDeliveryProgress => ({
  ...progress,
  active: true,
  ...(!progress.last_error && { complete: true, percent: 100, label: "" }),
  next_delay_seconds: 0,
  wait_remaining: 0,
});

let endTimer: number | undefined;

export function updateSerialDeliveryProgress(told?: SerialDeliveryProgress | null): void {
  const progress: SerialDeliveryProgress = recordOf(told);
  const message = serialDeliveryMessage(progress);
  // What it tells first may have ended long before this page was there.
  if (told) deliveryState.serialDeliveryLastMessage ??= progress.active ? "" : message;
  logMessage(message);
  const hasEnded = bulkJobVisible(deliveryState.serialDelivery) && progress.active === false;
  if (!hasEnded) {
    clearTimeout(endTimer);
    endTimer = undefined;
    deliveryState.serialDelivery = progress;
  } else if (endTimer === undefined) {
    deliveryState.serialDelivery = endOf(progress);
    endTimer = window.setTimeout(() => {
      deliveryState.serialDelivery = {};
      renderSharedBulkProgress();
    }, END_SEEN_MS);
  }
}

function logMessage(message: string): void {
  if (!message || message === deliveryState.serialDeliveryLastMessage) return;
  deliveryState.serialDeliveryLastMessage = message;
  appendActivity(`SDK serial delivery: ${message}`);
}

export const deliveryProgress: StatusView = {
  name: "serialDelivery",
  show: ({ serial_delivery }) => updateSerialDeliveryProgress(serial_delivery ?? {}),
  clear: () => updateSerialDeliveryProgress(),
};

export const deliveryJob: GameJob = {
  isActive: () => hasOpenOrders() || bulkJobVisible(deliveryState.serialDelivery),
  progress() {
    const { serialDelivery } = deliveryState;
    return bulkJobVisible(serialDelivery) ? describeSerialBulk(serialDelivery) : null;
  },
};
