/** The orders that went out from this page. */

import { createOrders, FIRST_LOOK_MS, type Order } from "../../../page/actions/orders.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/game/status_polling.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { nameOf } from "../../../shared/player_value.ts";
import { labelOfTarget, partyState, spokenLabel } from "../../party/page/index.ts";

const orders = createOrders({
  labelOf: (name) => labelOfTarget(name, partyState),
  spokenLabel,
  party: () => partyState.players.map(({ name }) => nameOf(name)),
});
export const { told: toldDelivery, areOpen: hasOpenOrders } = orders;

export function followOrder(order: Order): void {
  const isFirst = !hasOpenOrders();
  orders.follow(order);
  // The answer was that it had gone.
  if (!bridgeState.bridgeOnline) orders.gameGone();
  // Put off with each further order, it would never come.
  else if (isFirst) scheduleNextBridgeStatusPoll(FIRST_LOOK_MS);
}

export const orderOutcomes: StatusView = {
  name: "orderOutcomes",
  show: (status) => orders.read(status, bridgeState.statusAskedAt),
  clear: orders.gameGone,
};
