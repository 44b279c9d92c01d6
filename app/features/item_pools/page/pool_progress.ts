/** Many item pools at once: the game spawns them by itself, and its status says how far it is. */

import type { Answer, Told } from "../../../page/actions/answers.ts";
import { bridgeState } from "../../../page/bridge_state.ts";
import { renderSharedBulkProgress } from "../../../page/bulk_progress/bulk_progress.ts";
import { bulkJobVisible, describeCountedBulk } from "../../../page/bulk_progress/describe_progress.ts";
import { stateSlice } from "../../../page/state.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/status_polling.ts";
import type { GameJob, StatusView } from "../../../page/status_views.ts";
import type { BulkJobProgress } from "../../../shared/bridge.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";

const progressState = stateSlice({
  /** The game's last word on it. */
  itempoolProgress: {} as BulkJobProgress,
});

const isRunning = (): boolean => bulkJobVisible(progressState.itempoolProgress);

const viewOf = (progress: BulkJobProgress) => describeCountedBulk(progress, "Item Pools", "Item pool bulk");

const GAME_GONE = "The game was closed before all item pools were spawned.";

/** Where the player reads how it ends. */
let followed: { answer: Answer; since: number } | undefined;

/** A refusal says nothing of the job: one that is under way stays in sight. */
export function showPoolProgress(reply: unknown): void {
  const progress: BulkJobProgress = recordOf(reply);
  if (progress.active === undefined) return;
  progressState.itempoolProgress = progress;
  renderSharedBulkProgress();
}

export function followPools(answer: Answer): void {
  followed = { answer, since: performance.now() };
  scheduleNextBridgeStatusPoll(0);
}

function endOf(progress: BulkJobProgress): Told {
  const message = textOf(progress.message);
  const hasFailures = Boolean(numberOf(progress.failed_count));
  return {
    text: message || "Done.",
    isData: message !== "",
    kind: hasFailures ? "warning" : "ok",
    details: hasFailures ? viewOf(progress).meta : "",
  };
}

export const poolProgress: StatusView = {
  name: "itempoolBulk",
  // A status that leaves it out says nothing new of it.
  show({ itempool_bulk: progress }) {
    if (!progress) return;
    progressState.itempoolProgress = progress;
    // One that was asked for before may tell of an earlier job.
    if (!followed || isRunning() || bridgeState.statusAskedAt < followed.since) return;
    followed.answer.tell(endOf(progress));
    followed = undefined;
  },
  clear() {
    progressState.itempoolProgress = {};
    followed?.answer.tell({ text: GAME_GONE, kind: "warning" });
    followed = undefined;
  },
};

export const poolJob: GameJob = {
  isActive: isRunning,
  progress: () => (isRunning() ? viewOf(progressState.itempoolProgress) : null),
};
