import assert from "node:assert/strict";
import { test } from "node:test";
import type { ReplayStatus } from "../../../mission_replay/shared/index.ts";
import type { ControlState } from "../control_states.ts";
import { isPrevious, progressOf, type SaveReplayState, saveReplayControls } from "./replay_controls.ts";

const idle: ReplayStatus = { ok: true, state: "idle", active: false, message: "" };
const running: ReplayStatus = { ...idle, state: "travel", active: true, backupAvailable: true };

/** A mission that can be replayed, and a bookmark. */
const ready: SaveReplayState = {
  status: idle,
  isPending: false,
  isLocked: false,
  view: "practice",
  isSaveMethod: true,
  mission: "Beach",
  checkpoint: 0,
  isAcknowledged: true,
  isBusy: false,
  hasOpenRun: false,
  hasBookmark: true,
  hasBackup: false,
  guests: "",
};

const names = {
  start: "missionPracticeBtn",
  load: "missionBookmarkReplay",
  keep: "missionBookmarkSave",
  stop: "missionSaveReplayStop",
  check: "missionSaveReplayCheck",
  restore: "missionSaveReplayRestore",
  method: "missionReplayMethod",
  lock: "missionReplayLock",
  run: "missionSaveReplayControls",
};

/** What the player sees and can use. */
function usable(change: Partial<SaveReplayState>): string {
  const states: Record<string, ControlState> = saveReplayControls({ ...ready, ...change });
  return Object.entries(names)
    .filter(([, id]) => states[id] && !states[id].disabled && !states[id].hidden)
    .map(([name]) => name)
    .join(" ");
}

test("a replay begins when all is there, and holds everything else until it ends", () => {
  const ended: ReplayStatus = { ...running, state: "ready", active: false };
  const cases: [change: Partial<SaveReplayState>, controls: string][] = [
    [{}, "start load keep method"],
    [{ isAcknowledged: false }, "keep method"],
    [{ checkpoint: undefined, hasBookmark: false }, "keep method"],
    [{ isBusy: true }, "load keep method"],
    [{ hasOpenRun: true }, "keep method"],
    [{ guests: "Bob" }, "keep method"],
    [{ isPending: true }, "run"],
    [{ status: running }, "stop check run"],
    [{ status: running, isPending: true }, "check run"],
    [{ status: running, isLocked: true, view: "complete" }, "stop check lock run"],
    [{ status: ended, hasBackup: true }, "start load keep restore method run"],
    [{ status: { ...idle, ok: false } }, "start load keep method run"],
    // The start is then the other method's.
    [{ isSaveMethod: false }, "load keep method"],
    [{ isSaveMethod: false, isLocked: true, status: running }, "stop check lock"],
  ];
  for (const [change, controls] of cases) assert.equal(usable(change), controls, JSON.stringify(change));
});

test("the run says how far it is, and which mission it was for", () => {
  assert.deepEqual(
    ["starting", "ready", "failed"].map((state) => progressOf({ ...running, state })),
    [0, 1, undefined],
  );
  const status = { ...idle, state: "ready", mission: "Beach", checkpoint: 0 };
  assert.equal(isPrevious({ ...ready, status }), false);
  assert.equal(isPrevious({ ...ready, status, checkpoint: 1 }), true);
});
