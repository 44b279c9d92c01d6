import assert from "node:assert/strict";
import { test } from "node:test";
import { shownToggle, summaryOf } from "./toggle_notes.ts";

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
  const cases: [...Parameters<typeof shownToggle>, isOn: boolean, note: string][] = [
    [godMode, told, true, [alice], true, "ON · Alice · game lock OFF · damage BLOCKED"],
    [godMode, told, true, [alice, bob], false, "OFF · 1/2 ON · game lock OFF · Bob: no pawn"],
    // Somebody else has the slot, or the same name.
    [godMode, told, true, [{ index: 0, name: "Bob" }], false, "OFF · Bob · game lock OFF"],
    [godMode, told, true, [], false, "OFF · Choose a loaded target · game lock OFF"],
    [godMode, { enabled: true, error: "late" }, false, [bob], true, "ON · late"],
    [vendors, { enabled: true }, true, [bob], true, "ON · Whole lobby"],
    [
      vendors,
      { enabled: false, native: { owned: true, active: false } },
      true,
      [],
      false,
      "OFF · Whole lobby · RESTORE NEEDS ATTENTION",
    ],
  ];
  for (const [toggle, told, knowsPlayers, players, isOn, text] of cases) {
    const shown = shownToggle(toggle, told, knowsPlayers, players);
    assert.deepEqual([shown.isOn, shown.note.map(({ text }) => text).join(" · ")], [isOn, text]);
  }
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
  assert.deepEqual(
    [summaryOf({}), summaryOf(null)].map(({ kind }) => kind),
    ["warning", ""],
  );
});
