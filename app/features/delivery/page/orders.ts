/** What becomes of the items that were sent: the game's status tells of it, also where its answer never came. */

import type { Answer, Told } from "../../../page/actions/answers.ts";
import { annotateDeliveryFailureMessage } from "../../../page/actions/delivery_readiness.ts";
import { bridgeState } from "../../../page/bridge_state.ts";
import { serialDeliveryFingerprint } from "../../../page/poll_coordinator.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/status_polling.ts";
import type { StatusView } from "../../../page/status_views.ts";
import type { SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

interface Order {
  answer: Answer;
  items: number;
  /** The game has answered that it will do it. */
  isAccepted: boolean;
  /** What `toldDelivery` gave just before the order went out. */
  before: string;
}

interface OpenOrder extends Order {
  sentAt: number;
  hasBegun: boolean;
  quietStatuses: number;
}

/** The game takes up a delivery a moment after it was ordered, and a short one may be over before anybody looks. */
const QUIET_STATUSES = 3;

let open: OpenOrder[] = [];
let lastTold = "";

/** What the last status said of deliveries: another one tells of a newer delivery. */
export const toldDelivery = (): string => lastTold;

export function followOrder(order: Order): void {
  const isFirst = !open.length;
  open.push({ ...order, sentAt: performance.now(), hasBegun: false, quietStatuses: 0 });
  // The poll that is due may be seconds away. Put off with each further order, it would never come.
  if (isFirst) scheduleNextBridgeStatusPoll();
}

/** A game that has gone takes its orders along: nobody will hear of them. */
export const hasOpenOrders = (): boolean => open.length > 0 && bridgeState.bridgeOnline;

export const orderOutcomes: StatusView = {
  name: "orderOutcomes",
  show({ serial_delivery }) {
    const progress = recordOf(serial_delivery);
    const isActive = progress.active === true;
    lastTold = serialDeliveryFingerprint(progress);
    open = open.filter((order) => {
      if (bridgeState.statusAskedAt < order.sentAt) return true;
      const isNews = lastTold !== order.before;
      const hasEnded =
        !isActive && (order.hasBegun || ++order.quietStatuses >= QUIET_STATUSES - Number(isNews));
      order.hasBegun ||= isActive || (hasEnded && isNews);
      if (hasEnded) order.answer.tell(outcomeOf(order, progress));
      return !hasEnded;
    });
  },
};

function outcomeOf({ items, isAccepted, hasBegun }: OpenOrder, progress: SerialDeliveryProgress): Told {
  const errors = [
    progress.last_error,
    ...recordsOf(progress.players).map(({ name, error }) => error && `${name}: ${error}`),
  ];
  const problem = hasBegun
    ? [...new Set(errors.map((error) => textOf(error)).filter(Boolean))].join("; ")
    : "";
  if (problem) return { text: `Delivery failed: ${annotateDeliveryFailureMessage(problem)}`, kind: "bad" };
  if (!isAccepted && !hasBegun) {
    const text =
      "The game has not answered, and tells of no delivery. Look into the backpack before you send again.";
    return { text, kind: "warning" };
  }
  const target = textOf(progress.target_label);
  const text = target ? `${items} item(s) have arrived: ${target}.` : `${items} item(s) have arrived.`;
  return { text, kind: "ok" };
}
