/** Reads the status again and again: often while the user waits for something, seldom while nobody looks. */

import { messageOf } from "../../shared/errors.ts";
import { attempt } from "../attempt.ts";
import { stateSlice } from "../state.ts";
import { pollDelay } from "./poll_coordinator.ts";
import { bridgeStatus } from "./status.ts";
import type { GameJob } from "./status_views.ts";

const polling = stateSlice({
  bridgeStatusPollTimer: null as number | null,
  bridgeStatusPollInFlight: false,
});

let jobs: readonly GameJob[] = [];
/** Those whose last question the game has not answered yet. */
const asking = new Set<GameJob>();

export function startBridgeStatusPolling(gameJobs: readonly GameJob[]): void {
  jobs = gameJobs;
  document.addEventListener("visibilitychange", () => {
    scheduleNextBridgeStatusPoll(document.hidden ? undefined : 0);
  });
  scheduleNextBridgeStatusPoll(0);
}

const bridgeProgressIsActive = (): boolean => jobs.some((job) => job.isActive());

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
    await bridgeStatus({ quiet: true });
    refreshJobs();
  } catch (error) {
    console.error(`[ZORV] status poll failed: ${messageOf(error)}`);
  } finally {
    polling.bridgeStatusPollInFlight = false;
    scheduleNextBridgeStatusPoll();
  }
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
