import assert from "node:assert/strict";
import { test } from "node:test";
import type { MissionEntry } from "../shared/index.ts";
import {
  actionHint,
  type ControlState,
  controlStates,
  needsCharacter,
  openRuns,
  type PanelState,
} from "./control_states.ts";

const active: MissionEntry = { name: "a", title: "A", state: "active" };

/** One mission is being played and could be completed, replayed or advanced. */
const ready: PanelState = {
  view: "complete",
  scope: "current",
  operation: "",
  isRefreshing: false,
  isStopping: false,
  isReplayLocked: false,
  hasFullRun: false,
  job: {},
  objective: {},
  practice: {},
  seen: "mission",
  isResultOld: false,
  isRunOver: false,
  hasRest: false,
  preview: { ok: true, missions: [active], max_batch: 2 },
  objectivePreview: { ok: true, objectives: [{ token: "1" }] },
  practicePreview: { ok: true, choices: [{ index: 0 }] },
  isAcknowledged: true,
  targetName: "",
  includesCompleted: false,
  chosenObjective: "1",
  method: "live",
  startingPoint: { index: 0, beginning: true },
};

const STARTS = ["run", "reopen", "objective", "replayObjective", "restartLast", "resetAll", "replay"];
const RUN_ROW = ["resume", "cancel", "recover", "close"];
const controls = {
  run: "missionRunBtn",
  reopen: "missionReopenBtn",
  objective: "missionObjectiveBtn",
  replayObjective: "missionReplayObjectiveBtn",
  restartLast: "missionRestartLastBtn",
  resetAll: "missionResetAllBtn",
  replay: "missionPracticeBtn",
  resume: "missionResumeBtn",
  cancel: "missionCancelBtn",
  recover: "missionRecoverBtn",
  close: "missionCloseBtn",
} as const;

/** Those that the player can press. */
function usable(change: Partial<PanelState>): string {
  const states: Record<string, ControlState> = controlStates({ ...ready, ...change });
  // Whoever clicks the stop twice must not hit what takes its place.
  const isRunRowShown = RUN_ROW.some((name) => !states[controls[name as keyof typeof controls]]?.hidden);
  assert.equal(!states.missionCancelBtn?.hidden, isRunRowShown, JSON.stringify(change));
  return [...STARTS, ...RUN_ROW]
    .filter((name) => {
      const { disabled, hidden } = states[controls[name as keyof typeof controls]] ?? {};
      return !disabled && !hidden;
    })
    .join(" ");
}

const job = (state: string, more = {}) => ({ ok: state === "running", id: "j", state, ...more });
const last = { restart_supported: true, replay_supported: true };

test("what can be pressed", () => {
  const placement = { completion_context: { placement: {} } };
  const resumable = { phase: "complete", pending: [active] };
  const never = { name: "Mission_Micro_BackMcCrackyPt2", state: "unavailable" };
  const free = "run reopen objective resetAll replay";
  const cases: [change: Partial<PanelState>, usable: string][] = [
    [{}, free],
    [{ objective: last }, "run reopen objective replayObjective restartLast resetAll replay"],
    [{ isAcknowledged: false, objective: last }, ""],
    [{ isRefreshing: true }, "resetAll"],
    [{ isReplayLocked: true }, ""],
    [{ operation: "mission" }, ""],

    [{ preview: undefined }, "objective resetAll replay"],
    // Whoever still clicks for the last mission completes nothing of the next one.
    [{ preview: undefined, isRunOver: true }, "resetAll replay"],
    [
      { preview: { ok: true, missions: [active, active, active], max_batch: 2 } },
      "objective resetAll replay",
    ],
    [
      { preview: { ok: true, missions: [{ ...active, blocked_reason: "no" }] } },
      "reopen objective resetAll replay",
    ],
    [{ preview: { ok: true, missions: [{ ...active, state: "locked" }] } }, "run objective resetAll replay"],
    [
      { preview: { ok: true, missions: [{ ...active, resets_host_completion: true }] } },
      "reopen objective resetAll replay",
    ],
    [{ scope: "story" }, "run objective resetAll replay"],
    [{ chosenObjective: "" }, "run reopen resetAll replay"],
    [{ startingPoint: undefined }, "run reopen objective resetAll"],

    [{ job: job("running") }, "resume cancel"],
    [{ job: job("running"), operation: "mission" }, "cancel"],
    [{ job: job("running"), operation: "mission", isStopping: true }, ""],
    [{ job: job("running"), operation: "objective" }, ""],
    [{ job: job("running"), isAcknowledged: false }, "resume cancel"],
    [{ job: job("stopped", { ...resumable, ...placement }), isStopping: true }, ""],
    [{ job: job("completed") }, free],
    [{ job: job("stopped", resumable) }, `${free} resume recover close`],
    [{ job: job("stopped", resumable), isAcknowledged: false }, "resume"],
    [{ job: job("stopped", resumable), isReplayLocked: true }, "close"],
    [{ job: job("stopped", { ...resumable, pending: [never] }) }, `${free} recover close`],
    [{ job: job("stopped", { ...resumable, phase: "prepare" }) }, `${free} recover close`],
    [{ job: job("stopped", { phase: "prepare", dynamic: true }) }, `${free} resume recover close`],
    [{ job: job("stopped", { ...resumable, operation_scope: "travel" }) }, `${free} recover close`],
    [{ job: job("stopped", { ...resumable, closed: true }) }, free],
    [{ job: job("uncertain", placement) }, `${free} cancel recover close`],
    [{ job: job("interrupted") }, `${free} close`],

    [{ seen: "objective", objective: job("running", { coordinated: true }) }, "resume cancel recover close"],
    [{ seen: "objective", objective: job("stopped", { coordinated: true }) }, "cancel recover close"],
    [{ seen: "objective", objective: job("interrupted", { coordinated: true }) }, "close"],
    [{ seen: "objective", objective: job("running") }, free],

    [{ seen: "practice", practice: job("running") }, "replay cancel"],
    [{ seen: "practice", practice: job("running"), startingPoint: undefined }, "replay cancel"],
    [{ seen: "practice", practice: job("stopped") }, "replay cancel"],
    [{ seen: "practice", practice: job("running"), operation: "practice" }, "cancel"],
    [{ seen: "practice", practice: job("completed") }, free],
  ];
  for (const [change, expected] of cases) assert.equal(usable(change), expected, JSON.stringify(change));
});

test("only the run whose result is seen can be moved on, stopped or closed; the others are named", () => {
  const older = job("stopped", { phase: "complete", pending: [active] });
  const setup = job("stopped");
  const objective = job("running", { coordinated: true });
  const cases: [change: Partial<PanelState>, buttons: string, open: string][] = [
    [{ job: older }, "resume recover close", "mission"],
    [{ job: older, seen: "" }, "", "mission"],
    [{ job: older, practice: job("completed"), seen: "practice" }, "", "mission"],
    [{ job: older, objective: job("completed", last), seen: "objective" }, "", "mission"],
    [{ job: older, practice: setup, seen: "practice" }, "cancel", "practice mission"],
    [{ job: older, practice: setup }, "resume recover close", "practice mission"],
    [{ job: older, objective }, "resume recover close", "objective mission"],
    [{ job: older, objective, seen: "objective" }, "resume cancel recover close", "objective mission"],
    [{ job: job("stopped", { closed: true }) }, "", ""],
  ];
  for (const [change, buttons, open] of cases) {
    const pressable = usable(change).split(" ");
    assert.deepEqual(
      [
        pressable.filter((name) => RUN_ROW.includes(name)).join(" "),
        openRuns({ ...ready, ...change }).join(" "),
      ],
      [buttons, open],
      JSON.stringify(change),
    );
  }
});

test("what the buttons say", () => {
  const placement = { completion_context: { placement: {} } };
  const cases: [change: Partial<PanelState>, run: string, stop: string, replay: string][] = [
    [{}, "Complete mission", "Stop run", "Replay mission"],
    [{ scope: "bounty" }, "Complete bounty", "Stop run", "Replay mission"],
    [{ scope: "travel_stations" }, "Apply map / travel changes", "Stop run", "Replay mission"],
    [{ scope: "challenge_credit" }, "Repair mission credit", "Stop run", "Replay mission"],
    [
      { preview: { ok: true, missions: [active, active] }, startingPoint: { index: 2 } },
      ...(["Complete missions", "Stop run", "Replay from selected objective"] as const),
    ],
    [{ job: job("stopped", placement) }, "Complete mission", "Restore player movement", "Replay mission"],
    [
      { seen: "practice", practice: job("running") },
      "Complete mission",
      "Stop replay setup",
      "Continue replay setup",
    ],
    [
      { seen: "objective", practice: job("running"), objective: job("running", { coordinated: true }) },
      ...(["Complete mission", "Stop objective setup", "Continue replay setup"] as const),
    ],
  ];
  for (const [change, ...expected] of cases) {
    const states = controlStates({ ...ready, ...change });
    const { missionRunBtn, missionCancelBtn, missionPracticeBtn } = states;
    assert.deepEqual([missionRunBtn.label, missionCancelBtn.label, missionPracticeBtn.label], expected);
  }
});

test("no other character is loaded while a run is at work, also a replay in the running game", () => {
  const cases: [change: Partial<PanelState>, isNeeded: boolean][] = [
    [{}, false],
    [{ operation: "practice" }, true],
    [{ practice: job("running") }, true],
    [{ practice: job("stopped") }, false],
    [{ job: job("running") }, true],
    [{ job: job("stopped") }, false],
    [{ hasFullRun: true }, true],
  ];
  for (const [change, isNeeded] of cases) {
    assert.equal(needsCharacter({ ...ready, ...change }), isNeeded, JSON.stringify(change));
  }
});

test("a disabled button has its reason beside it", () => {
  const cases: [change: Partial<PanelState>, hint: RegExp][] = [
    [{ isRefreshing: true }, /^Reading/],
    [{ job: job("running"), operation: "mission" }, /^Run in progress/],
    [{ job: job("stopped"), operation: "mission" }, /once this one has ended/],
    [{ job: job("running") }, /^A run is still open/],
    [{ job: job("running"), isAcknowledged: false }, /^Check Allow/],
    [{ isReplayLocked: true, view: "practice", method: "save" }, /^A run is still open/],
    [{ hasFullRun: true, view: "practice", method: "save" }, /open in "Full game"/],
    [{ preview: { ok: false } }, /^Choose a mission/],
    [{ preview: undefined, isRunOver: true }, /^Refresh/],
    [{ preview: undefined, isRunOver: true, scope: "named" }, /^Choose a mission/],
    [{ preview: undefined, isRunOver: true, scope: "named", hasRest: true }, /^Refresh/],
    [{ preview: undefined, isRunOver: true, scope: "named", includesCompleted: true }, /^Refresh/],
    [{ isAcknowledged: false }, /^Check Allow/],
    [{ preview: { ok: true, missions: [] } }, /^Nothing/],
    [{ preview: { ok: true, missions: [active, active], max_batch: 1 } }, /up to 1/],
    [{ preview: { ok: true, missions: [{ ...active, resets_host_completion: true }] } }, /^This selection/],
    [{}, /^Complete objective/],
  ];
  for (const [change, hint] of cases) assert.match(actionHint({ ...ready, ...change }), hint);
});

test("while the page works, there is a way to stop, or a line that says what it waits for", () => {
  const cases: [change: Partial<PanelState>, isWaiting: boolean][] = [
    [{ job: job("running"), operation: "mission" }, false],
    [{ operation: "mission" }, true],
    [{ job: job("running"), operation: "mission", isStopping: true }, true],
    // The stop was answered, a step before it was not.
    [{ job: job("stopped"), operation: "mission" }, true],
    [{ seen: "practice", practice: job("completed"), operation: "practice" }, true],
    [{ job: job("stopped") }, false],
  ];
  for (const [change, isWaiting] of cases) {
    const { missionRunWait, missionRun } = controlStates({ ...ready, ...change });
    assert.deepEqual([missionRunWait.hidden, missionRun.hidden], [!isWaiting, false], JSON.stringify(change));
  }
});
