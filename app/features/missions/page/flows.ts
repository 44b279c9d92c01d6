/** What the buttons do that change missions. One at a time holds the panel; the button that stops it stays usable. */

import type { Told } from "../../../page/actions/answers.ts";
import { type ActionResult, refuse } from "../../../page/actions/command.ts";
import { askPlayer } from "../../../page/actions/dialogs.ts";
import { noteCommands } from "../../../page/closing.ts";
import { markUsed } from "../../../page/controls/list_selection.ts";
import { partyState, refuseForNamed } from "../../party/page/index.ts";
import type { MissionJob } from "../shared/index.ts";
import { type JobName, type Operation, runAtHand } from "./control_states.ts";
import { drawPanel } from "./draw_panel.ts";
import {
  acknowledged,
  CHECK_JOB,
  CHECK_OBJECTIVE,
  changeSince,
  flows,
  lobbyNow,
  refusalOf,
  startProblem,
  target,
  type Unconfirmed,
} from "./flow_table.ts";
import { jobs, tellOfJob } from "./jobs.ts";
import { missionEls, missionTools, panelState } from "./panel_state.ts";
import { review } from "./refresh.ts";
import { bringRunInSight } from "./report_view.ts";
import { isOpen } from "./statuses.ts";

const unconfirmedStops: Readonly<Record<JobName, Unconfirmed>> = {
  mission: ["Cancellation not confirmed", CHECK_JOB],
  objective: ["Objective stop not confirmed", CHECK_OBJECTIVE],
  practice: ["Replay stop not confirmed", "Check replay status."],
};

const UNCLEAR_STOP: MissionJob = {
  message: "This objective's stop could not be confirmed. Its recovery record is retained.",
  unanswered: true,
};

/** A command has come to nothing: the game refused it, or its answer got lost. `name` is the job that it was for. */
function tellRefusal(reply: MissionJob, unconfirmed: Unconfirmed, name: Operation = ""): void {
  const job = name ? jobs[name].job : {};
  tellOfJob(name, { ...job, ...refusalOf(reply, unconfirmed) });
  bringRunInSight();
}

/** Holds the panel until the job has ended; then the player sees how his missions stand. */
async function hold(operation: JobName, run: () => Promise<unknown>): Promise<void> {
  missionTools.missionOperation = operation;
  // The player may stop it from here on.
  jobs[operation].isStopped = false;
  drawPanel();
  try {
    // The game waits for the page between two steps.
    await noteCommands(run());
  } finally {
    missionTools.missionOperation = "";
    missionTools.missionRunOver = operation;
    drawPanel();
  }
  if (!missionTools.isMissionStopping) await review();
}

/** Some objectives run by themselves. */
const follow = (operation: JobName): Promise<void> => {
  bringRunInSight();
  const channel = jobs[operation];
  return operation === "objective" && !channel.job.coordinated ? channel.watch() : channel.advance();
};

/**
 * A setup that the game still holds has to go on, or be stopped, before another one begins. Where nobody knows how it
 * stands, or it stands otherwise than the player has seen, neither happens: he decides once he has.
 */
async function takeUpReplay(unconfirmed: Unconfirmed): Promise<boolean> {
  const { practice } = jobs;
  const { id, state } = practice.job;
  const status = await practice.read();
  if (!status.ok && !status.state) {
    practice.isStopped = true;
    tellRefusal(status, unconfirmed, isOpen(practice.job) ? "practice" : "");
    return false;
  }
  practice.adopt(status);
  const isHeld = Boolean(status.id) && isOpen(status);
  // The button has said whether it goes on with one.
  if (isHeld ? status.id !== id : state === "running") {
    practice.isStopped = true;
    tellOfJob("practice", practice.job);
    bringRunInSight();
  }
  return isHeld;
}

interface RunCommand {
  action: string;
  isAccepted?: boolean;
  unconfirmed: Unconfirmed;
}

/** Whoever accepts the missions is the one whom the player has seen. While the game is silent, he sees nobody. */
function refuseUnseen(
  { action, isAccepted = false, unconfirmed }: RunCommand,
  name: Operation = "",
): ActionResult | undefined {
  // Told beside the button, it would push the next ones away.
  const tell = ({ text: message }: Told) =>
    tellRefusal({ ok: false, message, unanswered: false }, unconfirmed, name);
  const command = { action, answer: { tell } };
  if (startProblem()) return refuse(command, startProblem);
  const { selectedTarget, unconfirmedTargetValue } = partyState;
  const isNamed = isAccepted && Boolean(selectedTarget || unconfirmedTargetValue);
  return isNamed ? refuseForNamed(command, selectedTarget) : undefined;
}

export async function startFlow(button: HTMLElement): Promise<void> {
  const flow = flows[button.id];
  if (!flow || missionTools.missionOperation) return;
  if (refuseUnseen(flow)) return;
  // What the player says yes to is what he has seen.
  const payload = { ...flow.payload(), ...acknowledged(), ...(flow.isAccepted && target()) };
  const missions = flow.completes?.() ?? [];
  const lobby = lobbyNow();
  const accepting = flow.isAccepted && panelState().targetName;
  const question = flow.question?.();
  if (question && !(await askPlayer(question))) return;
  await hold(flow.job, async () => {
    const channel = jobs[flow.job];
    const isTakenUp = flow.job === "practice" && (await takeUpReplay(flow.unconfirmed));
    const change = isTakenUp || channel.isStopped ? undefined : await changeSince(lobby, accepting);
    if (channel.isStopped) return;
    const refusal = change ?? (isTakenUp ? undefined : await channel.begin(flow.action, payload));
    if (refusal) return tellRefusal(refusal, flow.unconfirmed);
    missionTools.begun = { id: channel.job.id, missions };
    if (missionEls.missionScope.value === "named") markUsed(missionTools.chosenMissions);
    tellOfJob(flow.job, channel.job);
    await follow(flow.job);
  });
}

/** Its buttons stand beside its result. */
export function lookAtRun(name: JobName): void {
  tellOfJob(name, jobs[name].job);
}

const seenJob = () => (runAtHand(panelState()) === "objective" ? "objective" : "mission");

export async function continueRun(): Promise<void> {
  const operation = seenJob();
  const channel = jobs[operation];
  await hold(operation, async () => {
    const refusal = await channel.takeUp("Could not recover this batch status; try again when connected.");
    if (refusal) tellRefusal(refusal, ["Result not confirmed", CHECK_JOB], operation);
    else if (!channel.isStopped) await follow(operation);
  });
}

const recoveries = {
  mission: {
    action: "mission_recover",
    isAccepted: true,
    unconfirmed: ["Recovery not confirmed", CHECK_JOB],
  },
  objective: {
    action: "mission_objective_recover",
    isAccepted: false,
    unconfirmed: ["Objective recovery not confirmed", CHECK_OBJECTIVE],
  },
} as const;

export async function recoverRun(mode: "continue" | "close"): Promise<void> {
  const operation = seenJob();
  const channel = jobs[operation];
  const { action, isAccepted, unconfirmed } = recoveries[operation];
  if (mode === "continue" && refuseUnseen(recoveries[operation], operation)) return;
  const payload = { job_id: channel.job.id, mode, ...acknowledged(), ...(isAccepted && target()) };
  await hold(operation, async () => {
    const refusal = await channel.begin(action, payload);
    if (refusal) tellRefusal(refusal, unconfirmed, operation);
    else if (mode === "continue") await follow(operation);
  });
}

/** Runs beside the flow that holds the panel: that one ends with its job. */
export async function stopRun(): Promise<void> {
  const operation = runAtHand(panelState());
  if (!operation) return;
  const channel = jobs[operation];
  missionTools.isMissionStopping = true;
  drawPanel();
  const refusal = await channel.stop();
  if (refusal) {
    // What is neither a refusal nor about this objective would be read as if that had stopped.
    const isUnclear = operation === "objective" && refusal.ok !== false;
    tellRefusal(isUnclear ? UNCLEAR_STOP : refusal, unconfirmedStops[operation], operation);
  }
  missionTools.isMissionStopping = false;
  drawPanel();
  if (missionTools.missionOperation) return;
  // It has still to tidy up, or to end.
  if (!channel.isStopped) await hold(operation, channel.advance);
  else await review();
}
