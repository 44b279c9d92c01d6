import assert from "node:assert/strict";
import { test } from "node:test";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { shownToggle, summaryOf } from "./toggle_notes.ts";
import type { GameplayToggle } from "./toggle_table.ts";

const godMode = { feature: "god_mode", label: "God Mode" };
const vendors = { feature: "vendor_refresh", label: "Vendor Refresh On Close", isGlobal: true } as const;

const alice = { index: 0, name: "Alice" };
const bob = { index: 1, name: "Bob" };
const targets = [
  { label: "Alice", index: 0, enabled: false },
  { label: "Alice", index: 0, enabled: true, actual_invulnerable: true },
  { label: "Bob", index: 1, enabled: false, error: "no pawn" },
];

test("a toggle says whether it is on for those whom the next click reaches", () => {
  const told = { enabled: true, actual_locked: false, targets };
  const unrestored = { enabled: false, native: { owned: true, active: false } };
  const cases: [
    toggle: GameplayToggle,
    told: object,
    players: RosterPlayer[],
    isOn: boolean,
    note: string,
  ][] = [
    [godMode, told, [alice], true, "ON · Alice · game lock OFF · damage BLOCKED"],
    [godMode, told, [alice, bob], false, "OFF · 1/2 ON · game lock OFF · Bob: no pawn"],
    // Somebody else has the slot by now.
    [godMode, told, [{ index: 0, name: "Bob" }], false, "OFF · Bob · game lock OFF"],
    // Who is joining has no name yet.
    [godMode, told, [{ index: 2 } as RosterPlayer], false, "OFF · Unknown player · game lock OFF"],
    [godMode, told, [], false, "OFF · Choose a loaded target · game lock OFF"],
    [vendors, { enabled: true }, [bob], true, "ON · Whole lobby"],
    [vendors, unrestored, [], false, "OFF · Whole lobby · RESTORE NEEDS ATTENTION"],
  ];
  const show = (toggle: GameplayToggle, lab: Record<string, unknown>, players: RosterPlayer[]) => {
    const { isOn, note } = shownToggle(toggle, lab, players);
    return [isOn, note.map(({ text }) => text).join(" · ")];
  };
  for (const [toggle, told, players, ...shown] of cases) {
    const lab = { player_targeting: true, features: { [toggle.feature]: told } };
    assert.deepEqual(show(toggle, lab, players), shown);
  }
  const older = { features: { god_mode: { enabled: true, error: "late" } } };
  assert.deepEqual(show(godMode, older, [bob]), [true, "ON · late"]);
  assert.deepEqual(show(vendors, older, []), [false, "Unavailable in the connected SDK build"]);
  assert.deepEqual(show(godMode, {}, [bob]), [false, "Connect to the game to use this control"]);
});

test("the summary counts what is on and names each failure once", () => {
  const features = {
    god_mode: { enabled: true, error: "", targets: [...targets, ...targets] },
    new_one: { enabled: true, error: "not found" },
    no_reload: { enabled: false },
    rapid_fire: null,
  };
  assert.deepEqual(summaryOf({ features }), {
    text: "Gameplay controls ready · 2 active across the lobby. Errors: God Mode (Bob): no pawn; new_one: not found",
    kind: "warning",
  });
  assert.deepEqual(summaryOf({ features: {} }), {
    text: "Gameplay controls ready · 0 active across the lobby.",
    kind: "ok",
  });
  assert.equal(summaryOf({}).kind, "warning");
});
