import assert from "node:assert/strict";
import { test } from "node:test";
import { type FullProgressState, fullProgressControls, hintFor, nextStep } from "./controls.ts";
import { lobbyReport, runReport } from "./report.ts";

const calm: FullProgressState = {
  run: {},
  preview: undefined,
  isBusy: false,
  isChecking: false,
  isStopping: false,
  isReplayLocked: false,
  isAcknowledged: true,
  mayReplace: false,
};

const runIn = (state: string) => ({ run: { id: "r", state } });
const checked = { preview: { ok: true, allowed: true } };

test("which controls of a full run can be used", () => {
  const cases: [state: Partial<FullProgressState>, usable: string, next: string][] = [
    [{}, "Preview", "Preview"],
    [checked, "Preview Start", "Start"],
    [{ ...checked, isAcknowledged: false }, "Preview", "Start"],
    [{ ...checked, isReplayLocked: true }, "Preview", "Start"],
    [{ preview: { ok: true, allowed: false } }, "Preview", "Preview"],
    [{ ...checked, isBusy: true, ...runIn("running") }, "Stop", ""],
    [{ ...checked, ...runIn("running") }, "Preview Stop Continue", "Continue"],
    [{ ...checked, ...runIn("stopped") }, "Preview Continue Close", "Continue"],
    [{ ...checked, ...runIn("stopped"), isReplayLocked: true }, "Preview Close", "Continue"],
    [{ ...checked, ...runIn("stopped"), mayReplace: true }, "Preview Start Continue Close", "Start"],
    [{ ...runIn("uncertain"), isAcknowledged: false }, "Preview", "Continue"],
    [{ ...checked, ...runIn("interrupted") }, "Preview Close", "Close"],
    [{ ...checked, ...runIn("partial") }, "Preview Start", "Start"],
    [runIn("finished"), "Preview", ""],
    [runIn("cancelled"), "Preview", "Preview"],
  ];
  for (const [change, usable, next] of cases) {
    const state = { ...calm, ...change };
    const controls = Object.entries(fullProgressControls(state)).filter(
      ([, control]) =>
        !("hidden" in control && control.hidden) && !("disabled" in control && control.disabled),
    );
    const { fullProgressStop: stop, fullProgressContinue: goOn } = fullProgressControls(state);
    assert.ok(goOn.hidden || !stop.hidden, "a second click on the stop must not reach what takes its place");
    const told = [controls.map(([id]) => id.replace("fullProgress", "")).join(" "), nextStep(state)];
    assert.deepEqual(told, [usable, next && `fullProgress${next}`], JSON.stringify(change));
    // Whoever can't start a run, or go on with one, reads why.
    if (!state.isBusy && !/Start|Continue/.test(usable) && !state.preview) assert.ok(hintFor(state));
  }
});

test("a report says what was done, what was left out, and for whom", () => {
  const { text, kind, progress, advice, lists, remarks } = runReport({
    ok: true,
    id: "r",
    state: "partial",
    reason: "Nearly all.",
    total: 9,
    index: 9,
    prior_uvh_cleanup: [{ message: "Closed." }, { kind: "challenge" }],
    results: [
      { stage: "Story", state: "finished", message: "All of it." },
      {
        stage: "Unlocks",
        state: "odd",
        details: [{ player: "Bob", skipped: ["a hat", "a coat"] }],
        skipped: ["a shoe", { title: "a boat", reason: "Too large." }],
      },
      { stage: "Challenges", skipped: 12 },
    ],
    coverage: ["Everything"],
    limits: ["but that"],
  });
  assert.deepEqual([text, kind, progress?.text], ["Nearly all.", "warning", "9 / 9 stages finished"]);
  assert.match(advice ?? "", /^Save and quit/);
  assert.deepEqual(remarks, ["Everything", "but that"]);
  const lines = lists.map(({ title, lines }) => [
    title,
    ...lines.map(({ title, state, reason }) => [title, state, reason].filter(Boolean).join(": ")),
  ]);
  assert.deepEqual(lines, [
    ["Stages", "Story: Finished: All of it.", "Unlocks: odd", "Challenges"],
    [
      "Remaining",
      "Bob: a hat",
      "Bob: a coat",
      "a shoe",
      "a boat: Too large.",
      "Challenges: 12 entries skipped",
    ],
    ["Previous work stopped", "UVHM: Closed.", "challenge: Remaining work closed; applied changes kept."],
  ]);
});

test("what a lobby has, as far as the game tells", () => {
  assert.deepEqual(lobbyReport({ players: ["Alice", "Bob"], available_content: [] }), {
    players: "Alice, Bob",
    content: "",
    lists: [],
    remarks: [],
  });
  const told = {
    skipped: ["a"],
    blockers: [{ title: "b", reason: "c" }],
    coverage: ["Everything"],
    limits: ["but that"],
  };
  const { content, lists, remarks } = lobbyReport(told);
  assert.deepEqual([content, lists.map(({ title }) => title)], [undefined, ["Unavailable", "Blocked"]]);
  assert.deepEqual(remarks, ["Everything", "but that"]);
  // A run keeps them beside its stages, when the next lobby has been looked at.
  assert.deepEqual(runReport(told).lists, lists);
  const spoiled = JSON.parse(
    '{"players": 7, "skipped": [null], "results": [3], "available_content": {}, "total": "x"}',
  );
  assert.equal(lobbyReport(spoiled).players, "");
  assert.equal(runReport(spoiled).text, "No confirmed result.");
});
