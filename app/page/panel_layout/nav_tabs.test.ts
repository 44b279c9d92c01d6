import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { dropNavTab, loadNavTabsState, moveNavTab, saveNavTabsState, setNavTabHidden } from "./nav_tabs.ts";

const stored = new Map<string, string>();
Object.assign(globalThis, {
  localStorage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  },
});
beforeEach(() => stored.clear());

const KNOWN = ["boosting", "inventory", "travel", "combat-vehicle", "activity", "credits"];
const load = (known = KNOWN) => loadNavTabsState(known);
const hidden = () => load().hidden.filter((tab) => KNOWN.includes(tab));

test("tabs that were never there before join at the end, and what is in the making stays hidden", () => {
  assert.deepEqual(load().order, KNOWN);
  assert.deepEqual(hidden(), ["activity", "combat-vehicle"]);
  stored.set(
    "zorv.navTabs.v2",
    JSON.stringify({ order: ["credits", "gone", "boosting"], hidden: ["boosting", "gone"] }),
  );
  // Should that one come back, it shows.
  assert.deepEqual(load().hidden, ["combat-vehicle"]);
  assert.deepEqual(load().order, [
    "credits",
    "boosting",
    "inventory",
    "travel",
    "combat-vehicle",
    "activity",
  ]);
  assert.deepEqual(hidden(), ["combat-vehicle"]);
});

test("the record of an earlier version counts until there is a new one; one that can't be read does not", () => {
  stored.set("zorv.navTabs.v1", JSON.stringify({ order: ["travel"], hidden: [] }));
  assert.equal(load().order[0], "travel");
  assert.deepEqual(hidden(), ["activity", "combat-vehicle"]);
  stored.set("zorv.navTabs.v2", "{");
  assert.deepEqual(load().order, KNOWN);
});

test("a tab goes to where it is dropped, and past its neighbour in the list when it is moved", () => {
  const state = { order: ["1", "2", "3", "combat-vehicle", "4"], hidden: [] };
  assert.equal(dropNavTab(state, "1", "3").order.join(), "2,3,1,combat-vehicle,4");
  assert.equal(dropNavTab(state, "4", "2").order.join(), "1,4,2,3,combat-vehicle");
  assert.equal(dropNavTab(state, "4", "gone"), state);
  // Past the one that the list leaves out, nothing would seem to happen.
  assert.equal(moveNavTab(state, "3", 1).order.join(), "1,2,combat-vehicle,4,3");
  assert.equal(moveNavTab(state, "1", -1), state);
});

test("the first tab always shows, and a tab in the making shows once it is asked for", () => {
  assert.deepEqual(setNavTabHidden(load(), "boosting", true), load());
  stored.set("zorv.navTabs.wipUnlocked.v3", '["combat-vehicle"]');
  assert.ok(hidden().includes("combat-vehicle"));
  saveNavTabsState(setNavTabHidden(load(), "combat-vehicle", false));
  assert.ok(!hidden().includes("combat-vehicle"));
  assert.ok(!stored.has("zorv.navTabs.wipUnlocked.v3"));
  saveNavTabsState(setNavTabHidden(load(), "combat-vehicle", true));
  assert.ok(hidden().includes("combat-vehicle"));
});
