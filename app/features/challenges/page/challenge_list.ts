import { outcomeOf } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { attempt } from "../../../page/attempt.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { type ListRow, setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction, type Payload } from "../../../page/game/bridge_action.ts";
import { actionSucceeded, loggedReply } from "../../../page/game/replies.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

const LIST = "challenge_catalog_list";
const LIST_MS = 20_000;
/** People type a word faster than this. */
const REST_MS = 200;

const { challengeCategorySelect, challengeSearchInput, challengeListSelect, challengeStatus } = elementGroup({
  challengeCategorySelect: "select",
  challengeSearchInput: "input",
  challengeListSelect: "select",
  challengeStatus: "p",
});

export { challengeStatus };

const listState = stateSlice({ challengeListDebounceTimer: null as number | null });

const lists = newestAnswers();

/** The game has not heard the question: it is asked again with its next status. */
let isBehind = false;

export const chosenCategory = (): string => getValue(challengeCategorySelect);

export const selectedChallengeIds = (): string[] =>
  Array.from(challengeListSelect.selectedOptions, ({ value }) => value);

const challengeListPayload = (): Payload => ({
  category: chosenCategory(),
  search: getValue(challengeSearchInput),
});

/**
 * The list comes with the game, also with one that is started after the application. A game that is still loading may
 * not have it yet.
 */
export const challengeList: StatusView = {
  name: "challengeList",
  part: ({ snapshot_ready }) => snapshot_ready !== false,
  isBehind: () => isBehind,
  show({ snapshot_ready }) {
    // With an empty list in between, what is selected there would be gone.
    const isKept = snapshot_ready === false && challengeListSelect.length > 0;
    if (!isKept) void attempt("challenge list failed", refreshChallengeCatalogList);
  },
  // Its rows may stay; but it wants to hear when the game is back.
  clear() {},
};

/** No command of the user's: only a failure leaves a trace in the log. */
async function refreshChallengeCatalogList(): Promise<void> {
  isBehind = false;
  const result = await lists.wait(bridgeAction(LIST, challengeListPayload(), LIST_MS));
  // The user has asked for another list since.
  if (!result) return;
  isBehind = result.status === 0 || result.unanswered === true;

  const entries = recordsOf(result.data.entries);
  setRows(challengeListSelect, challengeRows(entries));
  if (!actionSucceeded(result)) {
    setLine(challengeStatus, outcomeOf(result, LIST).text, "warning");
    appendActivity(`${LIST}: ${loggedReply(result)}`);
    return;
  }
  // What the game wants to have confirmed stays in sight.
  if (originalText(challengeStatus).includes("Confirm")) return;
  const count = numberOf(result.data.count) ?? entries.length;
  setLine(challengeStatus, `${count} challenge(s) listed.`, "");
}

const challengeRows = (entries: readonly Record<string, unknown>[]): ListRow[] =>
  entries
    .map(({ id, amount }) => ({ id: textOf(id), amount: numberOf(amount) ?? 1 }))
    .filter(({ id }) => id)
    .map(({ id, amount }) => ({ value: id, text: id, note: amount > 1 ? `×${amount}` : "" }));

function scheduleChallengeCatalogRefresh(): void {
  clearTimeout(listState.challengeListDebounceTimer ?? undefined);
  listState.challengeListDebounceTimer = window.setTimeout(() => {
    listState.challengeListDebounceTimer = null;
    void attempt("challenge list failed", refreshChallengeCatalogList);
  }, REST_MS);
}

export function wireChallengeList(): void {
  // The classic layout has no room for the categories beside their challenges.
  if (!document.querySelector(".zorv-workspace")) challengeCategorySelect.removeAttribute("size");
  challengeCategorySelect.addEventListener("change", scheduleChallengeCatalogRefresh);
  challengeSearchInput.addEventListener("input", scheduleChallengeCatalogRefresh);
}
