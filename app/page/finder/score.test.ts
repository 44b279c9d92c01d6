import assert from "node:assert/strict";
import { test } from "node:test";
import { appFinderScore } from "./score.ts";

test("the closer to its name, the higher a place stands", () => {
  const godMode = {
    title: "God Mode",
    hint: "Survival",
    tab: "combat-vehicle",
    aliases: ["godmode", "50% less"],
  };
  const cases: [string, number][] = [
    ["god mode", 100],
    [" GOD-mode! ", 100],
    ["godmode", 90],
    ["god", 80],
    ["mode", 60],
    ["dmo", 50],
    ["mode god", 20],
    // Pieces of words, wherever they stand.
    ["hicle surv 50%", 20],
    ["god save", 0],
    ["…", 0],
    ["", 0],
  ];
  for (const [query, score] of cases) assert.equal(appFinderScore(godMode, query), score, query);
  const umlaut = { title: "Fähigkeiten", hint: "", tab: "", aliases: [] };
  assert.equal(appFinderScore(umlaut, "FÄHIG"), 80);
});
