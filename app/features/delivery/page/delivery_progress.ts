/** How far the items are that the game is handing out, whoever has ordered them. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { bulkJobVisible } from "../../../page/bulk_progress/describe_progress.ts";
import type { GameJob, StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import type { SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { describeSerialBulk, serialDeliveryMessage } from "./describe_delivery.ts";
import { hasOpenOrders } from "./orders.ts";

const deliveryState = stateSlice({
  serialDelivery: {} as SerialDeliveryProgress,
  /** The last one in the activity log; undefined until the game has told of any. */
  serialDeliveryLastMessage: undefined as string | undefined,
});

export function updateSerialDeliveryProgress(told?: SerialDeliveryProgress | null): void {
  const progress: SerialDeliveryProgress = recordOf(told);
  const message = serialDeliveryMessage(progress);
  // What it tells first may have ended long before this page was there.
  if (told) deliveryState.serialDeliveryLastMessage ??= progress.active ? "" : message;
  logMessage(message);
  deliveryState.serialDelivery = progress;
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
