import assert from "node:assert/strict";
import { test } from "node:test";
import {
  boostScopeOf,
  boostSummary,
  type Party,
  partyScopeOf,
  partySummary,
  playersForScope,
  type Scope,
} from "./scopes.ts";

const party: Party = {
  players: [
    { index: 0, name: "Alice" },
    { index: 1, name: "Bob" },
    { index: 3, name: "Cara" },
  ],
  hostPlayerIndex: 1,
  selectedTarget: "3|Cara",
};
const namesIn = (scope: Scope, of: Party) => playersForScope(scope, of).map(({ name }) => name);

test("each scope reaches its players", () => {
  const unknown = { ...party, hostPlayerIndex: null, selectedTarget: "3|Dan" };
  const cases: [Scope, string[], string[]][] = [
    ["all", ["Alice", "Bob", "Cara"], ["Alice", "Bob", "Cara"]],
    ["nonhost", ["Alice", "Cara"], ["Bob", "Cara"]],
    ["local", ["Bob"], ["Alice"]],
    ["selected", ["Cara"], []],
  ];
  for (const [scope, known, guessed] of cases) {
    assert.deepEqual([namesIn(scope, party), namesIn(scope, unknown)], [known, guessed], scope);
    assert.deepEqual(namesIn(scope, { ...party, players: [] }), []);
  }
  const joining = { index: null, name: "Dan" } as unknown as Party["players"][number];
  const withJoining = { ...party, players: [joining, ...party.players], hostPlayerIndex: 0 };
  assert.deepEqual(namesIn("local", withJoining), ["Alice"]);
  assert.deepEqual(namesIn("nonhost", withJoining), ["Dan", "Bob", "Cara"]);
  assert.deepEqual(["ALL", "others", ""].map(boostScopeOf), ["all", "local", "local"]);
  assert.deepEqual(["NonHost", "local", ""].map(partyScopeOf), ["nonhost", "selected", "selected"]);
});

test("the summaries say whom a command will reach", () => {
  const alone: Party = { players: [{ index: 0, name: "Alice" }], hostPlayerIndex: null, selectedTarget: "" };
  const guess = "host index unknown — using players after first as non-host fallback";
  const cases: [string, string][] = [
    [boostSummary("local", party, "me").text, "Boost scope: Me | spawn near: me"],
    [boostSummary("local", alone, "me").text, "Boost scope: Me | Alice | spawn near: me"],
    [boostSummary("local", { ...alone, players: [] }, "me").text, "Boost scope: Me | spawn near: me"],
    [boostSummary("selected", party, "me").text, "Boost scope: Named player | Cara | spawn near: me"],
    [
      boostSummary("nonhost", alone, "nearest NPC").text,
      `Boost scope: Other players (0 players) | ${guess} | spawn near: nearest NPC`,
    ],
    [partySummary("selected", alone).text, "Party action target: Named player | none"],
    [partySummary("all", party).text, "Party action target: All players (3 players) | dropdown: Cara"],
  ];
  for (const [summary, text] of cases) assert.equal(summary, text);
  assert.deepEqual(
    [boostSummary("nonhost", alone, ""), partySummary("all", party), partySummary("selected", alone)].map(
      ({ kind }) => kind,
    ),
    ["warning", "ok", "warning"],
  );
});
