import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { confirmFirst } from "../../../page/actions/dialogs.ts";
import { type ActionResult, runAction, toldIn } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { bridgeAction, type Payload } from "../../../page/bridge_action.ts";
import { updateChallengeBulkProgress } from "../../../page/bulk_progress/bulk_progress.ts";
import { bulkJobVisible } from "../../../page/bulk_progress/describe_progress.ts";
import { onClick } from "../../../page/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { setLine, setOutput } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../../../page/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/status_polling.ts";
import type { StatusView, WatchedJob } from "../../../page/status_views.ts";
import type { BulkJobProgress } from "../../../shared/bridge.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { challengeStatus, chosenCategory, selectedChallengeIds } from "./challenge_list.ts";

const STATUS = "complete_challenges_status";
const STATUS_MS = 15_000;

const { challengeOutput } = elementGroup({ challengeOutput: "pre" });

const runState = stateSlice({
  /** A run in the game is being followed. */
  challengeStatusWatch: false,
});

export const challengeRun: StatusView = {
  name: "challengeRun",
  show({ challenge_bulk }) {
    if (bulkJobVisible(challenge_bulk)) startChallengeStatusPoll();
  },
};

export const challengeRunWatch: WatchedJob = {
  isActive: () => runState.challengeStatusWatch,
  refresh: async () => runState.challengeStatusWatch && refreshChallengeRunStatus({ quiet: true }),
};

function startChallengeStatusPoll(): void {
  runState.challengeStatusWatch = true;
  scheduleNextBridgeStatusPoll(0);
}

function stopChallengeStatusPoll(): void {
  runState.challengeStatusWatch = false;
}

/** A refusal says nothing of the run: one that is under way stays in sight. */
function showProgress(result: ActionResult): BulkJobProgress {
  const reply: BulkJobProgress = recordOf(unwrapActionData(result));
  if (reply.active !== undefined) updateChallengeBulkProgress(reply);
  return reply;
}

async function refreshChallengeRunStatus({ quiet = false } = {}): Promise<void> {
  if (!quiet) setLine(challengeStatus, "Refreshing challenge status…", "warning");
  const result = await (quiet
    ? bridgeAction(STATUS, {}, STATUS_MS)
    : runAction(STATUS, {}, challengeOutput, STATUS_MS));
  const reply = showProgress(result);
  const message = resultMessage(result);
  const isActive = reply.active === true;
  setLine(challengeStatus, message, !isActive && actionSucceeded(result) ? "ok" : "warning");
  if (isActive) return startChallengeStatusPoll();

  stopChallengeStatusPoll();
  // A long run's every step would push everything else out of the log; how it ended belongs there.
  if (quiet) {
    setOutput(challengeOutput, reply);
    appendActivity(`${STATUS}: ${message}`);
  }
}

const ALL = "complete_challenges_all";

function questionBefore(action: string, { category, challenge_ids }: Payload): string {
  if (action === ALL) {
    return (
      "Complete every non-UVHM challenge for live players?\n\n" +
      "This writes save progress and cannot be undone. Backup first. Host / solo only."
    );
  }
  const isMany = Array.isArray(challenge_ids) && challenge_ids.length > 1;
  const what = category
    ? "this challenge category for live players"
    : `the selected challenge${isMany ? "s" : ""}`;
  return `Permanently complete ${what}? Backup your save first.`;
}

function refuse(message: string): ActionResult {
  setLine(challengeStatus, message, "warning");
  return { ok: false, message };
}

const complete: typeof runAction = async (action, payload = {}, ...rest) => {
  if (payload.challenge_id === "") return refuse("Select a challenge first.");
  const question = questionBefore(action, payload);
  if (!(await confirmFirst("Complete challenges", question, "Complete"))) return refuse("Cancelled.");

  const result = await toldIn(challengeStatus)(action, payload, ...rest);
  showProgress(result);
  appendActivity(`Challenges ${action}: ${resultMessage(result)}`);
  if (actionSucceeded(result)) startChallengeStatusPoll();
  return result;
};

const cancel: typeof runAction = async (...command) => {
  stopChallengeStatusPoll();
  const result = await toldIn(challengeStatus)(...command);
  showProgress(result);
  return result;
};

const common = { waitMs: 30_000, pane: challengeOutput, route: complete };

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#challengeCompleteSelectedBtn",
    action: "complete_challenges",
    payload() {
      const ids = selectedChallengeIds();
      return { challenge_id: ids[0] ?? "", challenge_ids: ids };
    },
  },
  {
    ...common,
    button: "#challengeCompleteCategoryBtn",
    action: "complete_challenges",
    payload: () => ({ category: chosenCategory() }),
  },
  { ...common, button: "#challengeCompleteAllBtn", action: ALL },
  {
    ...common,
    button: "#challengeCancelBtn",
    action: "complete_challenges_cancel",
    waitMs: 15_000,
    route: cancel,
  },
];

export function wireChallengeRun(): void {
  wireActionButtons(buttons);
  onClick("#challengeStatusBtn", () => refreshChallengeRunStatus());
}
