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
    ["50%", 36],
    ["god", 80],
    ["mode", 60],
    ["dmo", 50],
    ["my god mode", 100],
    ["mode god", 40],
    ["vehicle surv", 29],
    ["god save", 10],
    ["save a god with it", 10],
    ["god save qwxz", 0],
    ["qwxz", 0],
    ["to my", 0],
    ["…", 0],
    ["", 0],
  ];
  for (const [query, score] of cases) assert.equal(Math.round(appFinderScore(godMode, query)), score, query);
  const umlaut = { title: "Fähigkeiten", hint: "", tab: "", aliases: [] };
  assert.equal(appFinderScore(umlaut, "FÄHIG"), 80);
});
