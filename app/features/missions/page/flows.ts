/** What the buttons do that change missions. One at a time holds the panel; the button that stops it stays usable. */

import { confirmFirst } from "../../../page/actions/dialogs.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { MissionJob } from "../shared/index.ts";
import { isObjectiveOpen, isSetupOpen } from "./control_states.ts";
import { drawPanel } from "./draw_panel.ts";
import {
  acknowledged,
  CHECK_JOB,
  CHECK_OBJECTIVE,
  flows,
  type JobName,
  target,
  type Unconfirmed,
} from "./flow_table.ts";
import { missionJob, objectiveJob, practiceJob } from "./jobs.ts";
import { missionTools, panelState, withdrawConsent } from "./panel_state.ts";
import { isOpen, refresh } from "./refresh.ts";
import { bringRunInSight, showJob } from "./report_view.ts";

const jobs: Readonly<Record<JobName, { channel: typeof missionJob; stop: Unconfirmed }>> = {
  mission: { channel: missionJob, stop: ["Cancellation not confirmed", CHECK_JOB] },
  objective: { channel: objectiveJob, stop: ["Objective stop not confirmed", CHECK_OBJECTIVE] },
  practice: { channel: practiceJob, stop: ["Replay stop not confirmed", "Check replay status."] },
};

/** The page's own word, above what is known of a job. */
const tellRun = (text: string, job: MissionJob = {}): void =>
  showJob({ ...job, message: text, unanswered: true });

/** A command has come to nothing: the game refused it, or its answer got lost. `job` is the one that it was for. */
function tellRefusal(reply: MissionJob, [what, advice]: Unconfirmed, job: MissionJob = {}): void {
  const message = textOf(reply.message);
  if (reply.unanswered) tellRun(`${what}: ${message} ${advice}`, job);
  else showJob({ ...job, ...reply });
  bringRunInSight();
}

/** Holds the panel until the job has ended; then the player sees how his missions stand. */
async function hold(operation: JobName, run: () => Promise<unknown>): Promise<void> {
  missionTools.missionOperation = operation;
  withdrawConsent();
  drawPanel();
  try {
    await run();
  } finally {
    missionTools.missionOperation = "";
    drawPanel();
  }
  if (!missionTools.isMissionStopping) await refresh();
}

/** Some objectives run by themselves. */
const follow = (operation: JobName): Promise<void> => {
  bringRunInSight();
  const { channel } = jobs[operation];
  return operation === "objective" && !channel.job.coordinated ? channel.watch() : channel.advance();
};

/** A setup that the game still holds has to go on, or be stopped, before another one begins. */
async function takeUpReplay(): Promise<boolean> {
  // It may be one that the game was to stop, and never heard of that.
  practiceJob.isStopped = false;
  const status = await practiceJob.read();
  if (!status.id || !isOpen(status) || !practiceJob.adopt(status)) return false;
  showJob(status);
  return true;
}

export async function startFlow(button: HTMLElement): Promise<void> {
  const flow = flows[button.id];
  if (!flow || missionTools.missionOperation) return;
  const problem = flow.problem?.();
  if (problem) return tellRun(problem);
  // What the player says yes to is what he has seen.
  const payload = { ...flow.payload(), ...acknowledged() };
  const missions = flow.completes?.() ?? [];
  const question = flow.question?.();
  if (question && !(await confirmFirst(...question))) return;
  await hold(flow.job, async () => {
    const isTakenUp = flow.job === "practice" && (await takeUpReplay());
    const refusal = isTakenUp ? undefined : await jobs[flow.job].channel.begin(flow.action, payload);
    if (refusal) return tellRefusal(refusal, flow.unconfirmed);
    const { job } = jobs[flow.job].channel;
    missionTools.begun = { id: job.id, missions };
    showJob(job);
    await follow(flow.job);
  });
}

/** Whichever waits for the player. */
const openJob = () => (isObjectiveOpen(panelState()) ? "objective" : "mission");

export async function continueRun(): Promise<void> {
  const operation = openJob();
  const { channel } = jobs[operation];
  channel.isStopped = false;
  await hold(operation, async () => {
    const status = await channel.read();
    if (status.id !== channel.job.id || !channel.adopt(status)) {
      return tellRun("Could not recover this batch status; try again when connected.", channel.job);
    }
    showJob(status);
    const isToResume = operation === "mission" && status.state === "stopped";
    const refusal = isToResume && (await channel.begin("mission_resume", { job_id: status.id }));
    if (refusal) tellRefusal(refusal, ["Result not confirmed", CHECK_JOB], channel.job);
    else await follow(operation);
  });
}

const recoveries = {
  mission: {
    action: "mission_recover",
    target,
    unconfirmed: ["Recovery not confirmed", CHECK_JOB],
  },
  objective: {
    action: "mission_objective_recover",
    target: () => ({}),
    unconfirmed: ["Objective recovery not confirmed", CHECK_OBJECTIVE],
  },
} as const;

export async function recoverRun(mode: "continue" | "close"): Promise<void> {
  const operation = openJob();
  const { channel } = jobs[operation];
  const { action, target, unconfirmed } = recoveries[operation];
  const payload = { job_id: channel.job.id, mode, ...acknowledged(), ...target() };
  await hold(operation, async () => {
    const refusal = await channel.begin(action, payload);
    if (refusal) tellRefusal(refusal, unconfirmed, channel.job);
    else if (mode === "continue") await follow(operation);
  });
}

/** Runs beside the flow that holds the panel: that one ends with its job. */
export async function stopRun(): Promise<void> {
  const state = panelState();
  const operation = isSetupOpen(state) && !isObjectiveOpen(state) ? "practice" : openJob();
  const { channel, stop } = jobs[operation];
  missionTools.isMissionStopping = true;
  drawPanel();
  const refusal = await channel.stop();
  if (refusal) tellRefusal(refusal, stop, channel.job);
  missionTools.isMissionStopping = false;
  drawPanel();
  if (missionTools.missionOperation) return;
  // Not stopped yet: it can be asked again.
  if (!refusal && channel.job.state === "running") await hold(operation, channel.advance);
  else await refresh();
}
