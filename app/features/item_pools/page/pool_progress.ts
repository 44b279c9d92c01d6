/** Many item pools at once: the game spawns them by itself, and its status says how far it is. */

import type { Answer, Told } from "../../../page/actions/answers.ts";
import { type ActionResult, isUnanswered } from "../../../page/actions/command.ts";
import { renderSharedBulkProgress } from "../../../page/bulk_progress/bulk_progress.ts";
import { bulkJobVisible, describeCountedBulk } from "../../../page/bulk_progress/describe_progress.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { stableFingerprint } from "../../../page/game/poll_coordinator.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/game/status_polling.ts";
import type { GameJob, StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import type { BulkJobProgress } from "../../../shared/bridge.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";

const progressState = stateSlice({
  /** The game's last word on it. */
  itempoolProgress: {} as BulkJobProgress,
});

const isRunning = (): boolean => bulkJobVisible(progressState.itempoolProgress);

const viewOf = (progress: BulkJobProgress) => describeCountedBulk(progress, "Item Pools", "Item pool bulk");

const GAME_GONE = "The game was closed before all item pools were spawned.";

/** A refusal says nothing of the job: one that is under way stays in sight. */
export function showPoolProgress(reply: unknown): void {
  const progress: BulkJobProgress = recordOf(reply);
  if (progress.active === undefined) return;
  progressState.itempoolProgress = progress;
  renderSharedBulkProgress();
}

/** A click for many pools, whose player reads in the end what has come of it. */
interface Followed {
  answer: Answer;
  /** What the game told before does not concern it. */
  since: number;
  /** What it last told of an earlier job; empty while that was still under way, since its end is to come. */
  before: string;
  /** The game has said that it does it, or was seen at it. */
  isTaken: boolean;
  isAnswered: boolean;
  /** The job may end before the game's answer is given up. */
  end?: Told;
}

/** A second click is refused while the first one's job is under way. */
let followed: readonly Followed[] = [];

/** Their players read that the game was closed: it may only be silent, as while a map loads. */
let isDoubted = false;

/**
 * From the moment on in which the command goes out. `answer` is where the player reads how the job ends. Gives what
 * takes the game's reply: a lost one says nothing of the job, but the game's status does.
 */
export function followPools(answer: Answer): (result: ActionResult) => void {
  const before = isRunning() ? "" : wordOf(progressState.itempoolProgress);
  const run: Followed = { answer, since: performance.now(), before, isTaken: false, isAnswered: false };
  followed = [...followed, run];
  return (result) => {
    run.isAnswered = true;
    if (actionSucceeded(result)) {
      Object.assign(run, { since: performance.now(), isTaken: true });
      // Until now, it may have been the end of the job before.
      delete run.end;
    } else if (!isUnanswered(result)) forget(run);
    tellEnd(run);
    scheduleNextBridgeStatusPoll(0);
  };
}

function forget(run: Followed): void {
  followed = followed.filter((other) => other !== run);
}

function tellEnd(run: Followed): void {
  if (!run.isAnswered || !run.end) return;
  run.answer.tell(run.end);
  forget(run);
}

/** The party may change long after a job. */
const wordOf = (progress: BulkJobProgress): string => stableFingerprint({ ...progress, players: 0 });

/** A short job may be over before anybody has seen the game at it. */
const isNews = ({ before }: Followed, progress: BulkJobProgress): boolean =>
  before !== "" && before !== wordOf(progress);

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
    const isBack = isDoubted;
    isDoubted = false;
    // One that was started anew knows of no job.
    if (isBack && !numberOf(progress?.steps_total ?? progress?.total)) followed = [];
    if (!progress) return;
    progressState.itempoolProgress = progress;
    for (const run of followed) {
      if (bridgeState.statusAskedAt < run.since) continue;
      if (isBack && isRunning()) run.answer.tell({ ...endOf(progress), kind: "warning" });
      if (isRunning()) run.isTaken = true;
      else if (run.isTaken || isNews(run, progress)) run.end = endOf(progress);
      tellEnd(run);
    }
  },
  clear() {
    progressState.itempoolProgress = {};
    for (const { answer } of followed) answer.tell({ text: GAME_GONE, kind: "warning" });
    isDoubted = true;
  },
};

export const poolJob: GameJob = {
  isActive: isRunning,
  progress: () => (isRunning() ? viewOf(progressState.itempoolProgress) : null),
};
