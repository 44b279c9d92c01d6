import assert from "node:assert/strict";
import { test } from "node:test";
import type { ActionReply } from "../../../shared/bridge.ts";
import { analyzeDevSpawnerOutcome } from "./outcome.ts";

const FOX = { command: "QLN_spawnai Char_Fox 1" };

test("the log says what came of a command", () => {
  const cases: [string, ActionReply, string[], string | undefined][] = [
    ["dev_spawner_spawnai", FOX, ["QLN_spawnai Char_Fox 1", "Spawned  2 actors"], "ok"],
    ["dev_spawner_spawnai", FOX, ["QLN_spawnai Char_Fox 1", "spawned 0 actor(s)"], "bad"],
    ["dev_spawner_spawnai", FOX, ["QLN_spawnai for Char_Fox", "source_counts=(0, 0,0)"], "bad"],
    ["dev_spawner_spawnai", FOX, ["QLN_spawnai Char_Fox 1"], undefined],
    ["dev_spawner_spawnai", { ...FOX, spawned_count: 0 }, [], "bad"],
    ["dev_spawner_spawnai", { ...FOX, ok: false }, ["QLN_spawnai Char_Fox 1", "spawned 0 actor(s)"], "bad"],
    ["dev_spawner_spawnai", { ...FOX, ok: false }, ["QLN_spawnai Char_Fox 1", "spawned 1 actor"], undefined],
    // Of the command before it.
    ["dev_spawner_spawnai", FOX, ["QLN_spawnai Char_Owl 1", "spawned 1 actor"], undefined],
    ["dev_spawner_spawnai", FOX, ["spawned 0 actor", "QLN_spawnai Char_Fox 1", "spawned 1 actor"], "ok"],
    ["dev_spawner_lostloot", {}, ["spawned 1 actor"], "ok"],
    ["dev_spawner_lostloot", {}, ["spawned 1 actor", ...Array(60).fill("ERR| other")], undefined],
    ["dev_spawner_spawn", { verification_status: "queued_unverified" }, ["spawned 0 actor"], "warning"],
    ["dev_spawner_lostloot", { queued: true }, ["spawned 1 actor"], "warning"],
    ["dev_spawner_targets", {}, ["found 0 matches"], "warning"],
    ["dev_spawner_targets", {}, ["found 10 matches"], undefined],
    ["dev_spawner_probeai", {}, ["No live actor-def source found"], "warning"],
    ["dev_spawner_clear", {}, ["spawned 0 actor"], undefined],
  ];
  for (const [action, reply, log, kind] of cases) {
    assert.equal(
      analyzeDevSpawnerOutcome(action, reply, log)?.kind,
      kind,
      [action, ...log.slice(0, 3)].join(),
    );
  }
  const statusOf = (name: string, count: number, reply: ActionReply = {}) =>
    analyzeDevSpawnerOutcome(
      "dev_spawner_spawnai",
      reply,
      ["QLN_spawnai Char_Fox 1", `spawned ${count} actor(s)`],
      name,
    )?.status;
  assert.equal(statusOf("Briar Queen", 1), "Briar Queen has arrived.");
  assert.equal(statusOf("", 1), "It has arrived.");
  assert.equal(statusOf("Briar Queen", 0), "Briar Queen has not arrived.");
  for (const reply of [{ spawned_count: 3 }, FOX]) {
    assert.equal(statusOf("Fox", 3, reply), "3 × Fox have arrived.");
  }
  // It may have been the command before that spawned so many.
  assert.equal(statusOf("Fox", 3), "Fox has arrived.");
});
