/** The plan in the game: started, followed, stopped. */

import { type ActionButton, pressCommand, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import type { Answer } from "../../../page/actions/answers.ts";
import {
  type ActionResult,
  type ChosenRoute,
  type Command,
  HOLD_MS,
  inTurn,
  isUnanswered,
  outcomeOf,
  send,
} from "../../../page/actions/command.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { actionSucceeded, isUnknownCommand, unwrapActionData } from "../../../page/game/replies.ts";
import { scheduleNextBridgeStatusPoll } from "../../../page/game/status_polling.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { ARENA_HERE, type HoardPlan, type HoardPoint, hoardPlanPayload } from "../shared/index.ts";
import { applyHoardHarvestToUi, syncHoardArenaSelect } from "./arena.ts";
import { currentPlan, planState, saveHoardPlanToStorage } from "./plan_state.ts";
import { runState } from "./run_state.ts";
import { drawRun } from "./wave_list.ts";

function setRunning(isRunning: boolean): void {
  const before = runState.hoardRunning;
  runState.hoardRunning = isRunning;
  // The next one is due at the pace of a page on which nothing happens.
  if (isRunning && !before) scheduleNextBridgeStatusPoll(0);
}

function applyHoardStatusPayload(reply: unknown): void {
  const { running, complete, message, arena_station, harvested_points } = recordOf(reply);
  setRunning(running === true);
  const arena = textOf(arena_station);
  // Without a run, the player is choosing the next place.
  if (runState.hoardRunning) planState.hoardArena = arena || planState.hoardArena;
  const isThere = runState.hoardRunning || (arena || ARENA_HERE) === planState.hoardArena;
  // The game may have found others since, or have been started anew and know of none.
  if (isThere && Array.isArray(harvested_points)) applyHoardHarvestToUi(harvested_points);
  syncHoardArenaSelect();
  runState.hoardMessage = textOf(message) || (complete ? "Complete" : "");
  drawRun();
}

const askStatus = () => bridgeAction("hoard_status", {}, 10_000);

function takeStatus(result: ActionResult): void {
  const isTold = !isUnknownCommand(result);
  applyHoardStatusPayload(isTold ? unwrapActionData(result) : { message: outcomeOf(result).text });
}

/** What was asked before a command tells of the time before it. */
const statuses = newestAnswers();

export async function refreshHoardStatus(): Promise<void> {
  if (bridgeState.bridgeOnline) {
    const result = await statuses.wait(askStatus());
    if (result && !isUnanswered(result)) takeStatus(result);
  } else applyHoardStatusPayload({ message: "Game not connected" });
  syncHoardStatusPoll();
}

/** The run is followed while there is one, and while the player looks here. */
export function syncHoardStatusPoll(): void {
  const before = runState.hoardStatusWatch;
  const isSeen = document.querySelector("#tab-hoard-builder.active") !== null;
  runState.hoardStatusWatch = isSeen || runState.hoardRunning;
  if (runState.hoardStatusWatch && !before) scheduleNextBridgeStatusPoll(0);
}

/** A refusal says nothing of the run. */
function show(reply: unknown): void {
  if (recordOf(reply).ok === false) return;
  statuses.drop();
  applyHoardStatusPayload(reply);
}

/** Those of which the page knows may be of another evening: what there is around the player, the game says. */
async function pointsNow(arena: string): Promise<readonly HoardPoint[]> {
  const result = await askStatus();
  if (isUnanswered(result)) throw new Error(outcomeOf(result, "hoard_status").text);
  takeStatus(result);
  return planState.hoardArena === arena ? planState.hoardHarvestedPoints : [];
}

/** The game runs the plan that it was told last: it gets the present one first, in the same turn. */
const withPlan = (holdMs?: number): ChosenRoute => ({
  atClick() {
    // The player may build on meanwhile.
    const plan = hoardPlanPayload(currentPlan());
    return (command) => inTurn(command, () => sendAfterPlan(command, plan), holdMs);
  },
});

async function sendAfterPlan(command: Command, plan: HoardPlan): Promise<ActionResult> {
  const { answer, withdrawn = () => "" } = command;
  const payload = async () => ({ ...plan, harvested_points: await pointsNow(plan.arena_station) });
  // That the game has the plan is no news yet.
  const tell: Answer["tell"] = (told) => told.kind !== "ok" && answer.tell(told);
  const told = await send({ action: "hoard_set_plan", payload, waitMs: 15_000, withdrawn, answer: { tell } });
  if (!actionSucceeded(told)) return told;
  // Not every mod says in which arena that is, and the player may have chosen the next one by then.
  const show = (reply: unknown) => {
    const data = recordOf(reply);
    command.show?.({ ...data, arena_station: textOf(data.arena_station, plan.arena_station) });
  };
  return send({ ...command, show });
}

const stops = stopSwitch();

const start: ChosenRoute = {
  atClick() {
    const isStopped = stops.watch();
    const run = withPlan(HOLD_MS).atClick();
    return async (command) => {
      const result = await run({
        ...command,
        withdrawn: isStopped,
        // The answer to the stop may have come before this one.
        show: (reply) => isStopped() || show(reply),
      });
      // One that the game has put off may say nothing of it yet.
      if (actionSucceeded(result) && !isStopped()) setRunning(true);
      drawRun();
      syncHoardStatusPoll();
      return result;
    };
  },
};

function emptyWaveProblem(): string {
  const at = planState.hoardWaves.findIndex(({ entries }) => !entries.length);
  return at < 0 ? "" : `Wave ${at + 1} needs at least one actor before Start.`;
}

/** The line above says what the game is doing. */
const outcome: ActionButton["outcome"] = (result) =>
  actionSucceeded(result) ? { text: "Done.", kind: "ok" } : outcomeOf(result);

const startCommand = {
  action: "hoard_start",
  waitMs: 45_000,
  route: start,
  problem: emptyWaveProblem,
  outcome,
};

const buttons: readonly ActionButton[] = [
  { button: "#hoardStopBtn", action: "hoard_stop", waitMs: 15_000, route: stops.toStop, show, outcome },
  { button: "#hoardClearBtn", action: "hoard_clear", waitMs: 30_000, route: stops.toStop, show, outcome },
  {
    button: "#hoardHarvestBtn",
    action: "hoard_harvest",
    waitMs: 20_000,
    // A start right after it waits for what it finds.
    route: withPlan(),
    show(reply) {
      show(reply);
      const { ok, arena_station, harvested_points, message } = recordOf(reply);
      if (ok === false || arena_station !== planState.hoardArena) return;
      applyHoardHarvestToUi(harvested_points ?? planState.hoardHarvestedPoints, textOf(message));
      saveHoardPlanToStorage();
    },
  },
];

export function wireHoardRun(): void {
  wireActionButtons(buttons);
  /** Says once it has been stopped. */
  let starting: (() => string) | undefined;
  // Whoever clicks again while it starts does not want a second one. A quick game has started it between two clicks.
  const press = once(async (button) => {
    if (starting && !starting()) return;
    const isStopped = stops.watch();
    starting = isStopped;
    await pressCommand(button, startCommand).finally(() => {
      if (starting === isStopped) starting = undefined;
    });
  });
  onClick("#hoardStartBtn", press);
}
