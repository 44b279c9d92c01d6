import assert from "node:assert/strict";
import { test } from "node:test";
import type { OpenedSave } from "../../shared/editor_api.ts";
import { addRows, changeRows, changesOf, countOf, draftOf, newRow, withChanges } from "./draft.ts";

const BACKPACK = ["state", "inventory", "items", "backpack"];
const WORN = ["state", "inventory", "equipped_inventory", "equipped"];

const saveWith = (backpack: string[], worn: string[], level = 50): OpenedSave => ({
  character: { name: "Alice", levels: [{ type: "Character", level }] },
  lists: [
    { path: BACKPACK, slots: backpack.map((code, slot) => ({ slot: `slot_${slot}`, code })) },
    { path: WORN, slots: worn.map((code, slot) => ({ slot: `slot_${slot}`, code })) },
  ],
  items: [],
});

const save = saveWith(["@Ua", "@Ub", "@Ub"], ["@Ua"]);

test("the file gets what the player has changed, and nothing else", () => {
  const opened = draftOf(save);
  assert.equal(countOf(changesOf(opened, opened)), 0);

  const [, , third] = opened.lists[0]?.rows ?? [];
  let draft = changeRows(opened, ({ id, code }) => (id === third?.id ? null : code));
  draft = changeRows(draft, ({ id, code }) => (id.includes("equipped") ? "@Uc" : code));
  draft = addRows(draft, BACKPACK, [newRow("@Ud")]);
  draft = { ...draft, character: { name: "Zoë", levels: [{ type: "Character", level: 60 }] } };
  const changes = changesOf(opened, draft);
  assert.deepEqual(changes, {
    name: "Zoë",
    levels: [{ type: "Character", level: 60 }],
    items: [
      { path: BACKPACK, slot: "slot_2", was: "@Ub", code: null },
      { path: WORN, slot: "slot_0", was: "@Ua", code: "@Uc" },
    ],
    added: [{ path: BACKPACK, code: "@Ud" }],
  });
  assert.equal(countOf(changes), 5);
});

test("changes follow the game, which has moved some items and sold others", () => {
  const before = draftOf(save);
  const changed = changeRows(before, ({ code }) => (code === "@Ua" ? "@Ux" : null));
  const changes = changesOf(before, { ...changed, character: { ...changed.character, name: "Zoë" } });
  const newer = saveWith(["@Uz", "@Ub", "@Ua"], ["@Ua"], 51);
  const draft = withChanges(draftOf(newer), changes);
  assert.deepEqual(
    draft.lists.map(({ rows }) => rows.map(({ code }) => code)),
    [["@Uz", "@Ux"], ["@Ux"]],
  );
  assert.deepEqual(draft.character, { name: "Zoë", levels: [{ type: "Character", level: 51 }] });
  assert.equal(countOf(changesOf(draftOf(newer), draft)), countOf(changes) - 1);
});
