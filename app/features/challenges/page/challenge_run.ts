import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import type { Answer } from "../../../page/actions/answers.ts";
import {
  type ActionResult,
  type ChosenRoute,
  type Command,
  outcomeOf,
} from "../../../page/actions/command.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { renderSharedBulkProgress } from "../../../page/bulk_progress/bulk_progress.ts";
import { bulkJobVisible, describeCountedBulk } from "../../../page/bulk_progress/describe_progress.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { bridgeAction, type Payload } from "../../../page/game/bridge_action.ts";
import { actionSucceeded, unwrapActionData } from "../../../page/game/replies.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/game/status_polling.ts";
import type { GameJob, StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import type { BulkJobProgress } from "../../../shared/bridge.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { challengeStatus, chosenCategory, selectedChallengeIds } from "./challenge_list.ts";

const STATUS = "complete_challenges_status";
const STATUS_MS = 15_000;

const runState = stateSlice({
  /** A run in the game is being followed. */
  challengeStatusWatch: false,
  /** How far it is, in the game's last word on it. */
  challengeProgress: {} as BulkJobProgress,
});

export const challengeRun: StatusView = {
  name: "challengeRun",
  // A status that leaves it out says nothing new of it.
  show: ({ challenge_bulk }) => challenge_bulk && showProgress(challenge_bulk),
  clear() {
    runState.challengeProgress = {};
  },
};

export const challengeJob: GameJob = {
  isActive: () => runState.challengeStatusWatch,
  progress: () =>
    bulkJobVisible(runState.challengeProgress)
      ? describeCountedBulk(runState.challengeProgress, "Challenges", "Challenge bulk")
      : null,
  refresh: async () => runState.challengeStatusWatch && followRun(),
};

function startChallengeStatusPoll(): void {
  if (runState.challengeStatusWatch) return;
  runState.challengeStatusWatch = true;
  scheduleNextBridgeStatusPoll(0);
}

function stopChallengeStatusPoll(): void {
  runState.challengeStatusWatch = false;
}

/** A refusal says nothing of the run: one that is under way stays in sight. */
function showProgress(reply: unknown): void {
  const progress: BulkJobProgress = recordOf(reply);
  if (progress.active === undefined) return;
  runState.challengeProgress = progress;
  renderSharedBulkProgress();
  if (progress.active) startChallengeStatusPoll();
}

/** Where the player has begun the run: he reads there how far it is, and how it ends. */
let begunBy: Answer | undefined;

/** No command of the user's: a long run's every step would push everything else out of the log. */
async function followRun(): Promise<void> {
  const result = await bridgeAction(STATUS, {}, STATUS_MS);
  // That says nothing of the run: it is asked again after the next status.
  if (result.silent || result.unanswered) return;
  const reply = unwrapActionData(result);
  showProgress(reply);
  const told = outcomeOf(result, STATUS);
  const { text, kind } = told;
  const isActive = recordOf(reply).active === true;
  // Read aloud, each step would drown the rest.
  challengeStatus.ariaLive = isActive ? "off" : "polite";
  setLine(challengeStatus, text, isActive ? "warning" : kind);
  begunBy?.tell(isActive ? { ...told, kind: "warning", isOpen: true } : told);
  if (isActive) return;
  begunBy = undefined;
  stopChallengeStatusPoll();
  appendActivity(`${STATUS}: ${text}`);
}

const ALL = "complete_challenges_all";

function textBefore(action: string, { category, challenge_ids }: Payload): string {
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

/** Progress that has been written can't be taken back. */
const completion = stopSwitch();

type Follow = (result: ActionResult, command: Command) => unknown;

const andThen = (chosen: ChosenRoute, follow: Follow): ChosenRoute => ({
  atClick() {
    const route = chosen.atClick();
    return async (command) => {
      const result = await route(command);
      await follow(result, command);
      return result;
    };
  },
});

const complete = andThen(completion.toBegin, (result, { answer }) => {
  if (!actionSucceeded(result)) return;
  if (recordOf(unwrapActionData(result)).active === true) begunBy = answer;
  startChallengeStatusPoll();
});
const cancel = andThen(completion.toStop, followRun);

const common = { show: showProgress };

const completing = (button: string, action: string, payload: () => Payload): ActionButton => ({
  ...common,
  button,
  action,
  payload,
  route: complete,
  question: (sent) => ({
    title: "Complete challenges",
    text: textBefore(action, sent),
    confirm: "Complete",
  }),
});

function selection(): Payload {
  const ids = selectedChallengeIds();
  return { challenge_id: ids[0] ?? "", challenge_ids: ids };
}

const buttons: readonly ActionButton[] = [
  {
    ...completing("#challengeCompleteSelectedBtn", "complete_challenges", selection),
    problem: () => (selectedChallengeIds().length ? "" : "Select a challenge first."),
  },
  completing("#challengeCompleteCategoryBtn", "complete_challenges", () => ({ category: chosenCategory() })),
  completing("#challengeCompleteAllBtn", ALL, () => ({})),
  {
    ...common,
    button: "#challengeCancelBtn",
    action: "complete_challenges_cancel",
    waitMs: STATUS_MS,
    route: cancel,
  },
  { ...common, button: "#challengeStatusBtn", action: STATUS, waitMs: STATUS_MS },
];

export const wireChallengeRun = (): void => wireActionButtons(buttons);
