import assert from "node:assert/strict";
import { test } from "node:test";
import { defaultHoardWave } from "../../app/features/hoard/shared/index.ts";
import { perform, startGameState } from "../state.ts";

const enemies = (count: number) => defaultHoardWave({ actor_id: "Char_Bandit", count });

test("a hoard runs wave by wave, pauses and goes on, and ends", () => {
  const state = startGameState(["Alice"]);
  let now = 1_000_000;
  const tell = (action: string, payload = {}) => perform(state, action, payload, now);
  const says = (action: string) => tell(action).message;

  assert.equal(says("hoard_start"), "Wave 1 has no actors.");
  assert.equal(tell("hoard_set_plan", { waves: [enemies(2), {}] }).ok, true);
  assert.equal(says("hoard_start"), "Wave 2 has no actors.");
  tell("hoard_set_plan", { waves: [enemies(2), enemies(3)] });
  assert.equal(says("hoard_start"), "Wave 1 of 2: 2 enemies left.");

  now += 1300;
  assert.equal(says("hoard_stop"), "Paused. Wave 2 of 2: 2 enemies left.");
  now += 60_000;
  tell("hoard_set_plan", { waves: [enemies(2), enemies(3)] });
  assert.equal(says("hoard_start"), "Wave 2 of 2: 2 enemies left.");
  now += 800;
  const { running, complete, harvested_points } = tell("hoard_status");
  assert.deepEqual([running, complete, (harvested_points as unknown[]).length], [false, true, 6]);
});
