import assert from "node:assert/strict";
import { test } from "node:test";
import { backgroundParts, guestsOf, historyOf, shiftLine, waitingNames } from "./describe_lobby.ts";
import type { Loose } from "./fields.ts";

test("the SHiFT menu is told in the words that matter most now", () => {
  const cases: [lobby: Loose, line: string, background: string][] = [
    [{}, "SHiFT menu not connected.", "SHiFT background: unavailable"],
    [{ shift_connected: true }, "Auto-accepter stopped", "unavailable"],
    [{ shift_connected: true, shift_running: true }, "Auto-accepter running", "unavailable"],
    [
      { shift_connected: true, shift_background: { state: "suspended_menu" } },
      "paused while a game menu is open",
      "paused for game menu",
    ],
    [{ shift_background: { available: true, state: "active" } }, "Background active", "active"],
    [{ shift_background: { available: true, state: "idle" } }, "link waiting", "idle · Close the pause menu"],
    [{ shift_background: { state: "new", reason: "why" } }, "not connected", "new · why"],
    [
      { shift_background: { command_pending: "show", command_error: "No window", reason: "why" } },
      "not connected",
      "unavailable · No window",
    ],
    [{ shift_background: { command_pending: "show", reason: "why" } }, "not connected", "to confirm show"],
  ];
  for (const [lobby, line, background] of cases) {
    assert.ok(shiftLine(lobby).includes(line), shiftLine(lobby));
    const told = backgroundParts(lobby).map(({ text }) => text);
    assert.ok(told.join(" · ").includes(background), told.join(" · "));
  }
});

test("guests are those who are served now; who waits is not among them", () => {
  const bob = {
    name: "Bob",
    delivery: { players: [{ total: 3, submitted: 1 }, { total: "2" }, { total: {} }] },
  };
  const queued = ["Bob", "Cara"];
  const counts = (lobby: Loose) => guestsOf(lobby).map(({ name, sent, total }) => `${name} ${sent}/${total}`);
  assert.deepEqual(counts({ enabled: true, active_guests: [bob] }), ["Bob 1/5"]);
  assert.deepEqual(counts({ enabled: true, current: bob }), ["Bob 1/5"]);
  assert.deepEqual(counts({ enabled: true, active_guests: [], current: bob }), []);
  assert.deepEqual(counts({ current: bob }), []);
  assert.deepEqual(waitingNames({ enabled: true, current: bob, queued }), ["Cara"]);
});

test("whoever has not got everything is to be looked at, and who has got nothing is not well either", () => {
  const history = historyOf({
    history: [
      { name: "Ann", results: [{ step: "Cash", ok: true }] },
      { name: "Bob", results: [{ step: "Cleanup", cleanup_skipped: true }] },
      { name: "Cara", results: [{ ok: true }, { step: "Items", message: "full" }] },
      { name: "Dan", message: "He has left." },
    ],
  });
  assert.deepEqual(
    history.map(({ verdict }) => verdict),
    ["OK", "OK", "NEEDS REVIEW", ""],
  );
  assert.equal(history[2]?.results[1]?.verdict, "NEEDS REVIEW");
});
