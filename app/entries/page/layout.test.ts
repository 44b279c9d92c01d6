import assert from "node:assert/strict";
import { test } from "node:test";
import { createHistory, HOME, placeOf, routeTo, sectionWith } from "../../page/workspace/navigation.ts";
import { groups, isShownIn, sections, takeLayout } from "../../page/workspace/routes.ts";
import { layout } from "./layout.ts";

const { tabs } = layout;
takeLayout(layout);

test("each page of the sidebar opens a place of its own, in a tab that there is", () => {
  const places = groups.flatMap(({ routes }) => routes.map(({ tab, section }) => placeOf(tab, section)));
  assert.equal(places.length, 40);
  assert.equal(new Set(places.map((place) => JSON.stringify(place))).size, 40);
  const known = new Set(tabs.map(({ id }) => id));
  assert.deepEqual(
    places.filter(({ tab }) => !known.has(tab)),
    [],
  );
  // A section that is misspelt would silently open the first one.
  for (const { tab, section } of groups.flatMap(({ routes }) => routes)) {
    assert.equal(placeOf(tab, section).section, section ?? "");
  }
});

test("every panel of the task workspace is in a section of its tab", () => {
  const nowhere = tabs.flatMap(({ id, panels }) =>
    panels.filter(
      (panel) =>
        panel.only !== "classic" &&
        sections[id] &&
        !sections[id].some(({ panels }) => panels?.includes(panel.id)),
    ),
  );
  assert.deepEqual(nowhere, []);
});

test("a place is found by its tab alone, and one that does not exist opens the tab's first section", () => {
  assert.deepEqual(HOME, { tab: "boosting", section: "overview" });
  assert.deepEqual(placeOf("serial-tools", "nonsense"), { tab: "serial-tools", section: "saved" });
  assert.deepEqual(placeOf("inventory", "nonsense"), { tab: "inventory", section: "" });
  assert.equal(routeTo(placeOf("inventory")).route?.label, "Inventory & Bank");
  assert.equal(routeTo(placeOf("map-travel")).group?.label, "Movement & World");
  assert.deepEqual(routeTo(HOME), {});
  assert.equal(sectionWith("combat-vehicle", "combat-tuning")?.id, "tuning");
  assert.equal(sectionWith("boosting", "boost-scope")?.id, "overview");
  assert.equal(sectionWith("credits", "credits-main"), undefined);
});

test("a section shows its own panels and those that it shares", () => {
  const shownIn = (section: string) =>
    ["boost-target", "boost-levels", "boost-scope"].filter((panel) =>
      isShownIn(sections.boosting?.find(({ id }) => id === section) ?? { id: "", label: "" }, panel),
    );
  assert.deepEqual(shownIn("overview"), []);
  assert.deepEqual(shownIn("players"), ["boost-target"]);
  assert.deepEqual(shownIn("afk"), []);
  assert.deepEqual(shownIn("levels"), ["boost-levels", "boost-scope"]);
  assert.deepEqual(shownIn("all"), ["boost-target", "boost-levels", "boost-scope"]);
});

test("Back leads backwards alone, through the last sixty places", () => {
  const history = createHistory(HOME);
  assert.equal(history.arriveAt(HOME), false);
  assert.equal(history.canGoBack(), false);
  const places = Array.from({ length: 61 }, (_, turn) => ({ tab: "boosting", section: String(turn) }));
  for (const place of places) assert.equal(history.arriveAt(place), true);
  const seen = Array.from({ length: 60 }, () => history.goBack()?.section);
  // Home was the oldest of sixty-one.
  assert.deepEqual([seen[0], seen[1], seen.at(-1)], ["59", "58", "0"]);
  assert.equal(history.goBack(), undefined);
  assert.deepEqual(history.current(), places[0]);
});
