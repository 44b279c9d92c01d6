import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { type CommandFailure, commandFailure, createRequestBridge, playersNamed } from "./bridge_requests.ts";

const command: BridgeRequest = { method: "post", path: "/action", payload: { action: "heal" } };

test("a failed command is one that the game itself refused", () => {
  const refused: BridgeResult = { ok: true, status: 200, data: { ok: false, message: "No player" } };
  const failure: CommandFailure = { action: "heal", status: 200, message: "No player" };
  const cases: [BridgeRequest, BridgeResult, CommandFailure | undefined][] = [
    [command, refused, failure],
    [command, { ...refused, data: { ok: false, error: "Busy" } }, { ...failure, message: "Busy" }],
    [
      command,
      { ok: false, status: 500, data: {} },
      { ...failure, status: 500, message: "Game command failed" },
    ],
    [command, { ok: true, status: 202, data: { queued: true } }, undefined],
    [command, { ok: false, status: 0, data: { ok: false } }, undefined],
    [{ ...command, path: "/desktop-session" }, refused, undefined],
    [{ path: "/action" }, refused, undefined],
  ];
  for (const [request, result, expected] of cases) {
    assert.deepEqual(commandFailure(request, result), expected);
  }
});

test("an exchange names the party, and whom a command is for", () => {
  const players = [{ index: 0, name: " Alice " }, { index: 1 }, null];
  const cases: [target: unknown, named: string[]][] = [
    ["2|Bob", ["Bob", "Alice"]],
    ["Bob | B", ["Bob | B", "Alice"]],
    ["2", ["Alice"]],
    [undefined, ["Alice"]],
  ];
  for (const [target_player, named] of cases) {
    const request = { payload: { action: "heal", payload: { target_player } } };
    assert.deepEqual(playersNamed(request, { ok: true, status: 200, data: { players } }), named);
  }
  assert.deepEqual(playersNamed({}, { ok: false, status: 0, data: {} }), []);
});

test("the caller gets the game's answer whatever becomes of the report", async () => {
  const result: BridgeResult = { ok: true, status: 200, data: { ok: false } };
  const reports = [
    () => {
      throw new Error("disk full");
    },
    () => Promise.reject(new Error("disk full")),
    () => new Promise(() => {}),
  ];
  for (const report of reports) {
    const listener = { players() {}, commandFailure: report };
    assert.equal(await createRequestBridge({ request: async () => result }, listener)(command), result);
  }
});
