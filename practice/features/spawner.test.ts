/*
 * Spawns actors under a clock moved by hand and checks that an unknown name is accepted but adds
 * nobody, and that the timed clearing empties the list.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { perform, startGameState, statusOf } from "../state.ts";

test("what is spawned is there until it is cleared, and the log says what came of it", () => {
  const state = startGameState(["Alice"]);
  let now = 1_000_000;
  const spawn = (name: string) =>
    perform(state, "dev_spawner_spawnai", { dev_ai_name: name, dev_ai_count: 2, spawn_anchor: "local" }, now);

  assert.equal(spawn("Char_Brambleback").ok, true);
  assert.equal(spawn("Char_Nobody").ok, true);
  assert.deepEqual(
    state.spawned_actors.map(({ name }) => name),
    ["Char_Brambleback", "Char_Brambleback"],
  );
  assert.match(state.sdk_log.join("\n"), /spawned 2 actor.*no live template found.*spawned 0 actor/s);
  assert.equal(spawn("").ok, false);

  now += 100_000;
  // After 100 seconds 200 remain, so the delay is 300 seconds; the next step lands exactly on its
  // end.
  assert.deepEqual(statusOf(state, now).qln_autoclear, { armed: true, seconds_remaining: 200 });
  now += 200_000;
  assert.deepEqual(statusOf(state, now).qln_autoclear, { armed: false, seconds_remaining: 0 });
  assert.equal(state.spawned_actors.length, 0);
});
