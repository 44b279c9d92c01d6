import assert from "node:assert/strict";
import { test } from "node:test";
import { type MissionEntry, type MissionJob, type MissionPreview, playthroughOf } from "../shared/index.ts";
import { listMissions } from "./catalog_rules.ts";
import { reportOf } from "./report_rules.ts";
import { runnableIn, selectionSummary, splitCoverage, startScope } from "./selection_rules.ts";
import { describePoint, startingPoints } from "./starting_points.ts";

const never = { name: "Mission_Micro_BackMcCrackyPt2", title: "Back Pt. 2", state: "unavailable" };
const beach = { name: "Mission_Main_Beach", title: "Zadra's Beach", state: "completed", category: "Main" };
const cowbell = { name: "mission_main_cowbell0", title: "Bells", state: "active", category: "Main" };
const harmonica = { name: "Mission_Main_Harmonica0", title: "A Tune", state: "locked", category: "Main" };
const side = { name: "Mission_Side_Fish", title: "Fish", state: null, category: "Side" };
const odd = { name: "mission_main_beach", title: "Beach copy", category: "Micro" };
const catalog: MissionEntry[] = [odd, side, harmonica, cowbell, beach];

test("missions come in the order in which they are played, unless another one is asked for", () => {
  const all = { search: "", campaign: "all", type: "all", status: "all", sort: "playthrough" };
  const cases: [filters: Partial<typeof all>, missions: MissionEntry[]][] = [
    [{}, [beach, cowbell, harmonica, odd, side]],
    [{ sort: "name" }, [harmonica, odd, cowbell, side, beach]],
    [{ sort: "type" }, [harmonica, cowbell, beach, odd, side]],
    [{ sort: "status" }, [beach, cowbell, harmonica, side, odd]],
    [{ search: " BEACH " }, [beach, odd]],
    [{ campaign: "story" }, [beach]],
    [{ type: "Side" }, [side]],
    [{ status: "progress" }, [cowbell]],
    [{ status: "not_started" }, [harmonica, side]],
    [{ status: "unavailable" }, [odd]],
    [{ status: "completed" }, [beach]],
  ];
  for (const [filters, missions] of cases) {
    const found = listMissions(catalog, { ...all, ...filters }, "en");
    assert.deepEqual(found, missions, JSON.stringify(filters));
  }
  assert.equal(playthroughOf("Mission_Main_Beach")?.label, "Story 02");
  assert.equal(playthroughOf("Mission_Main_Harmonica3_Spa")?.label, "FL4K and the Last Resort 09");
  assert.equal(playthroughOf("toString"), undefined);
});

test("a run takes what it can, and names what the player has chosen", () => {
  const blocked = { ...side, blocked_reason: "It is locked." };
  const repeatable = { ...odd, excluded: true };
  const missions = [beach, blocked, repeatable];
  const cases: [preview: MissionPreview, runnable: MissionEntry[], scope: string][] = [
    [{ selection_scope: "story", scope: "named" }, [beach, blocked], "story"],
    [{ selection_scope: "bounty", scope: "named" }, [beach, repeatable], "bounty"],
    [{ selection_scope: "current", scope: "named" }, [beach, repeatable], "named"],
    [{ selection_scope: "challenge_credit" }, [beach, repeatable], "named"],
    [{ selection_scope: "map_locations", scope: "map_locations" }, [beach, repeatable], "map_locations"],
  ];
  for (const [preview, runnable, scope] of cases) {
    const whole = { ok: true, missions, ...preview };
    assert.deepEqual([runnableIn(whole), startScope(whole)], [runnable, scope]);
  }
  assert.deepEqual(runnableIn({ ok: false, missions }), []);
  assert.match(selectionSummary({ ok: true, missions }), /^2 entries ready; 1 unavailable entries/);
  assert.match(
    selectionSummary({ ok: true, missions, selection_scope: "all", excluded_total: 7 }),
    /^3 catalog entries: 2 queued, .*; 7 repeatable/,
  );
});

test("two missions are never available: they are told apart, unless they have a state after all", () => {
  const open = { ...never, state: "active" };
  const { unavailable, remaining } = splitCoverage([never, open, { ...odd, state: "unavailable" }]);
  assert.deepEqual([unavailable.length, remaining.length], [1, 2]);
  const end = { ok: false, id: "j", state: "stopped", total: 40, index: 39, message: "Stopped." };
  assert.match(reportOf({ ...end, pending: [never] }).text, /^Run finished with unavailable entries: 39/);
  assert.equal(reportOf({ ...end, pending: [never, side] }).text, "Stopped.");
});

test("a report says what was done, what was left, and why", () => {
  const { text, kind, progress, lists, notes } = reportOf({
    ok: true,
    id: "j",
    state: "completed",
    message: "Done.",
    total: 40,
    index: 40,
    verified_count: 37,
    pending: [harmonica, odd],
    deferred: [{ title: "Bells", reason: "No access", blocking_players: ["Bob", "Cara"] }],
    remaining_completed: [{ title: "Zadra's Beach" }],
    excluded: [1, 2],
  });
  assert.deepEqual([text, kind], ["Done.", "ok"]);
  assert.deepEqual(progress, { done: 37, total: 40, text: "37 / 40 missions verified in this lobby." });
  assert.deepEqual(lists, [
    {
      title: "Deferred (not completed)",
      lines: [{ title: "Bells", reason: "No access", without: "Bob, Cara" }],
    },
    {
      title: "Remaining",
      lines: [
        { title: "A Tune", state: "Locked" },
        { title: "Beach copy", state: "prerequisites unavailable" },
      ],
    },
    { title: "Still completed after reset", lines: [{ title: "Zadra's Beach" }] },
  ]);
  assert.equal(notes.length, 1);

  const spoiled = JSON.parse('{"pending": 7, "deferred": [null], "total": "x", "message": {}}');
  assert.match(reportOf(spoiled).text, /^No confirmed result/);
  assert.equal(reportOf({ state: "idle" }).text, "No mission job is running.");
});

test("a report names what was completed, and claims no more than the game has confirmed", () => {
  const tune = { name: "a", title: "A Tune" };
  const bells = { name: "b", title: "Bells" };
  const end = { ok: true, id: "j", state: "completed" };
  const cases: [job: MissionJob, begun: MissionEntry[], completed: string][] = [
    [{ ...end, total: 1, index: 1 }, [tune], "A Tune"],
    [{ ...end, total: 1, index: 0 }, [tune], ""],
    [{ ...end, total: 2, index: 1, pending: [bells] }, [tune, bells], "A Tune"],
    [{ ...end, total: 2, index: 1, deferred: [{ title: "A Tune" }] }, [tune, bells], "Bells"],
    [{ ...end, total: 2, index: 2, verified_count: 1 }, [tune, bells], ""],
    [end, [tune], "A Tune"],
    [end, [tune, bells], ""],
    [{ ...end, total: 3, index: 3, unit: "steps" }, [tune], "A Tune"],
    [{ ...end, state: "running", total: 3, index: 2, unit: "steps" }, [tune], ""],
    [{ ...end, ok: false, state: "stopped" }, [tune], ""],
  ];
  for (const [job, begun, expected] of cases) {
    const completed = reportOf(job, begun).lists.find(({ title }) => title === "Completed");
    assert.equal(completed?.lines.map(({ title }) => title).join() ?? "", expected, JSON.stringify(job));
  }
});

test("a mission is taken up where that is possible", () => {
  const choices = [
    { index: 0, beginning: true, save_backed_supported: true },
    { index: 1, blocked_reason: "No place to stand.", save_backed_supported: true },
    { index: 2, anchor: { map: "Hills", objective: "find_the_door" } },
    { index: 3, save_backed_supported: true, save_backed_reason: "Needs DLC." },
  ];
  const indexes = (method: "live" | "save") => {
    const { available, unavailable } = startingPoints({ ok: true, choices }, method);
    return [available.map(({ index }) => index), unavailable.map(({ reason }) => reason)];
  };
  assert.deepEqual(indexes("live"), [[0, 2, 3], ["No place to stand."]]);
  assert.deepEqual(indexes("save"), [
    [0, 1],
    ["No reviewed save-backed setup for this section", "Needs DLC."],
  ]);
  assert.equal(
    describePoint({ index: 2, anchor: { map: "Hills", objective: "find_the_door" } }),
    "Start: Hills, where find the door finishes. Moves everyone together.",
  );
});
