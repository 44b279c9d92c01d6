import assert from "node:assert/strict";
import { test } from "node:test";
import { partyState } from "../../party/page/index.ts";
import { infiniteJumpAfter } from "./infinite_jump.ts";
import { movementPin } from "./movement_actions.ts";

test("a reply says in its own way whether infinite jump is on", () => {
  const cases: [reply: unknown, isOn: boolean | undefined][] = [
    [{ enabled: false, infinite_jump: { enabled: true }, message: "Infinite Jump ON" }, false],
    [{ enabled: "yes", infinite_jump: { enabled: true } }, true],
    [{ message: "Infinite Jump OFF for Bob." }, false],
    [{ message: "SKIPPED: Infinite jump on is not possible here." }, false],
    [{ message: "Infinite jump ON for Bob." }, true],
    [{ ok: false, message: "Infinite jump on needs a host." }, undefined],
    [{ message: "Queued." }, undefined],
    [null, undefined],
  ];
  for (const [reply, isOn] of cases) assert.equal(infiniteJumpAfter(reply), isOn, JSON.stringify(reply));
});

test("a slot of the Quick Menu keeps whom it is for, and nothing that the game decides itself", () => {
  partyState.selectedTarget = "1|Bob";
  const named = { target_player: "1|Bob", infinite_jump_target: "1|Bob" };
  assert.deepEqual(movementPin("movement_infinite_jump_toggle_selected"), named);
  for (const action of ["movement_preset_moon", "movement_reset_all", "movement_toggle_noclip", "other"]) {
    assert.deepEqual(movementPin(action), {}, action);
  }
});
