import assert from "node:assert/strict";
import { test } from "node:test";
import { labelOf, limitsOf, type Menu, type Slot, slotsOf, withClearNames } from "./menu.ts";

const layout = { pages: [[{ action: "max_all" }, null]] };

test("a slot is called as the player has chosen, or else as its command", () => {
  const menu: Menu = { layout, catalog: { max_all: { basic: "Max All", aliases: ["Everything", ""] } } };
  const cases: [slot: Partial<Slot>, label: string][] = [
    [{}, "Max All"],
    [{ label_mode: "alias0" }, "Everything"],
    [{ label_mode: "alias" }, "Everything"],
    [{ label_mode: "alias1" }, "Max All"],
    [{ label_mode: "alias7" }, "Max All"],
    [{ label_mode: "custom", custom_label: " Mine " }, "Mine"],
    [{ label_mode: "custom", custom_label: " " }, "Max All"],
    [{ label_mode: "basic", custom_label: "Mine" }, "Max All"],
    [{ action: "new_command" }, "new_command"],
  ];
  for (const [slot, label] of cases) {
    assert.equal(labelOf(menu, { action: "max_all", ...slot }), label, JSON.stringify(slot));
  }
});

test("what the game leaves out has its usual size, and is empty", () => {
  assert.deepEqual(limitsOf({ layout }), { maxPages: 5, slotsPerPage: 21, gridCols: 3 });
  const limits = { max_pages: -2, slots_per_page: 0, grid_cols: 4 };
  assert.deepEqual(limitsOf({ layout, limits }), { maxPages: 1, slotsPerPage: 21, gridCols: 4 });
  assert.deepEqual(slotsOf({ layout, limits: { slots_per_page: 3 } }, 0), [
    { action: "max_all" },
    null,
    null,
  ]);
  assert.deepEqual(slotsOf({ layout, limits: { slots_per_page: 2 } }, 4), [null, null]);
});

test("commands for gameplay toggles are called as these are in the page", () => {
  const catalog = {
    farming_god_mode_on: { basic: "Farming God", assignable: true },
    farming_other_on: { basic: "Farming Other" },
    farming_all_off: { basic: "All Off" },
  };
  const toggleName = (feature: string) => (feature === "god_mode" ? "God Mode" : undefined);
  assert.deepEqual(withClearNames({ layout, catalog }, toggleName).catalog, {
    farming_god_mode_on: { basic: "God Mode On", assignable: true },
    farming_other_on: { basic: "Farming Other" },
    farming_all_off: { basic: "Turn Off All Gameplay Toggles" },
  });
});
