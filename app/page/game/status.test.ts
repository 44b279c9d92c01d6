import assert from "node:assert/strict";
import { test } from "node:test";
import { bridgeState } from "./bridge_state.ts";
import { bridgeStatus } from "./status.ts";

/** A host whose answers come when the test says so, in any order. */
function fakeHost() {
  const answers: ((status: object) => void)[] = [];
  const bridgeRequest = () =>
    new Promise((resolve) => answers.push((data) => resolve({ ok: true, status: 200, data })));
  Object.assign(globalThis, { zorv: { bridgeRequest } });
  return answers;
}

test("an answer that comes after a newer one changes nothing", async () => {
  const answers = fakeHost();
  const reads = [bridgeStatus({ quiet: true }), bridgeStatus({ quiet: true })];
  answers[1]?.({ ok: true });
  await reads[1];
  answers[0]?.({ ok: false, message: "The game did not answer." });
  await reads[0];
  assert.equal(bridgeState.bridgeOnline, true);
});

test("a game is gone once two answers in a row are lost", async () => {
  const answers = fakeHost();
  const read = async (...given: object[]) => {
    const asked = bridgeStatus({ quiet: true });
    for (const answer of given) {
      answers.pop()?.(answer);
      await new Promise(setImmediate);
    }
    await asked;
    return bridgeState.bridgeOnline;
  };
  const lost = { ok: false };
  assert.equal(await read({ ok: true }), true);
  assert.equal(await read(lost, { ok: true }), true);
  assert.equal(await read(lost, lost), false);
});

test("caps that make no sense leave the ones before them", async () => {
  const answers = fakeHost();
  const caps = async (game_parameters: object) => {
    const read = bridgeStatus({ quiet: true });
    answers.pop()?.({ ok: true, game_parameters });
    await read;
    return bridgeState.gameParameters.item_level_cap;
  };
  assert.equal(await caps({ item_level_cap: "80" }), 80);
  for (const cap of [0, -5, 70.5, "many", null]) assert.equal(await caps({ item_level_cap: cap }), 80);
});
