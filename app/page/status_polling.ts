/** Reads the status again and again: often while the user waits for something, seldom while nobody looks. */

import type { BridgeStatus } from "../shared/bridge.ts";
import { messageOf } from "../shared/errors.ts";
import { attempt } from "./attempt.ts";
import { bridgeState } from "./bridge_state.ts";
import { serialDeliveryMessage } from "./bulk_progress/describe_progress.ts";
import { pollDelay } from "./poll_coordinator.ts";
import { stateSlice } from "./state.ts";
import { bridgeStatus } from "./status.ts";
import type { WatchedJob } from "./status_views.ts";

/** The game tells a delivery's outcome after its end: this many polls wait for it. */
const POLLS_AFTER_DELIVERY = 3;

const polling = stateSlice({
  bridgeStatusPollTimer: null as number | null,
  bridgeStatusPollInFlight: false,
});

/** Rises with each delivery that is sent. */
let deliveries = 0;
let jobs: readonly WatchedJob[] = [];
/** Those whose last question the game has not answered yet. */
const asking = new Set<WatchedJob>();

export function startBridgeStatusPolling(watchedJobs: readonly WatchedJob[]): void {
  jobs = watchedJobs;
  document.addEventListener("visibilitychange", () => {
    scheduleNextBridgeStatusPoll(document.hidden ? undefined : 0);
  });
  scheduleNextBridgeStatusPoll(0);
}

export const bridgeProgressIsActive = (): boolean => jobs.some((job) => job.isActive());

/** Puts the next poll off, or brings it forward; without a delay it comes at the pace of the moment. */
export function scheduleNextBridgeStatusPoll(
  delay = pollDelay({ hidden: document.hidden, active: bridgeProgressIsActive() }),
): void {
  clearTimeout(polling.bridgeStatusPollTimer ?? undefined);
  polling.bridgeStatusPollTimer = window.setTimeout(runBridgeStatusPoll, delay);
}

async function runBridgeStatusPoll(): Promise<void> {
  polling.bridgeStatusPollTimer = null;
  if (polling.bridgeStatusPollInFlight) return scheduleNextBridgeStatusPoll();
  polling.bridgeStatusPollInFlight = true;
  try {
    const before = deliveries;
    const { data } = await bridgeStatus({ quiet: true });
    // A status from before the delivery knows nothing of it.
    if (deliveries === before) followDelivery(data?.serial_delivery);
    refreshJobs();
  } catch (error) {
    console.error(`[ZORV] status poll failed: ${messageOf(error)}`);
  } finally {
    polling.bridgeStatusPollInFlight = false;
    scheduleNextBridgeStatusPoll();
  }
}

/** From now on the status is read often, until the delivery that was just sent has ended. */
export function startSerialDeliveryProgressWatch(): void {
  deliveries++;
  const isFirst = !bridgeState.serialDeliveryWatch;
  bridgeState.serialDeliveryIdlePolls = 0;
  bridgeState.serialDeliveryWatch = true;
  // The poll that is due may be seconds away. Put off with each further delivery, it would never come.
  if (isFirst && !polling.bridgeStatusPollInFlight) scheduleNextBridgeStatusPoll();
}

function followDelivery(delivery: BridgeStatus["serial_delivery"]): void {
  if (!bridgeState.serialDeliveryWatch) return;
  const polls = bridgeState.serialDeliveryIdlePolls;
  // A single status that did not arrive does not end it either.
  const mayGoOn = !bridgeState.bridgeOnline || serialDeliveryMessage(delivery);
  const isWaiting = !delivery?.active && mayGoOn && polls < POLLS_AFTER_DELIVERY;
  bridgeState.serialDeliveryIdlePolls = isWaiting ? polls + 1 : 0;
  bridgeState.serialDeliveryWatch = Boolean(delivery?.active || isWaiting);
}

/** A question that the game leaves unanswered holds up neither the next status nor the other jobs. */
function refreshJobs(): void {
  if (document.hidden) return;
  for (const job of jobs) {
    if (!job.refresh || asking.has(job)) continue;
    asking.add(job);
    void attempt("job refresh failed", () => job.refresh?.()).finally(() => asking.delete(job));
  }
}
