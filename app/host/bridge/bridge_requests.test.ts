import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import {
  bridgeHandlers,
  type CommandFailure,
  commandFailure,
  createRequestBridge,
  playersNamed,
  vetPhoneRequest,
} from "./bridge_requests.ts";

const command: BridgeRequest = { method: "post", path: "/action", payload: { action: "heal" } };

test("a phone reaches two reads and the commands, and nothing else", () => {
  for (const request of [
    { path: "/status" },
    { method: "get", path: "/quick_menu" },
    command,
  ] satisfies BridgeRequest[]) {
    assert.equal(vetPhoneRequest(request).path, request.path);
  }
  const refused: unknown[] = [
    undefined,
    null,
    {},
    { path: "/status?full=1" },
    { path: ["/status"] },
    { path: "/action" },
    { method: "POST", path: "/status" },
    { method: "DELETE", path: "/action", payload: { action: "heal" } },
    { method: "POST", path: "/desktop-session", payload: { action: "heal" } },
    { ...command, payload: null },
    { ...command, payload: { action: ["heal"] } },
  ];
  for (const request of refused) {
    assert.throws(() => vetPhoneRequest(request as BridgeRequest), {
      message: "Unsupported game bridge route",
    });
  }
});

test("a phone's time limit is kept within bounds", () => {
  const cases: [asked: unknown, given: number][] = [
    [undefined, 8000],
    [null, 8000],
    [0, 8000],
    [-5, 8000],
    [1000, 8000],
    ["abc", 8000],
    [{ valueOf: 1, toString: 1 }, 8000],
    [45_000, 45_000],
    ["45000", 45_000],
    [500_000, 190_000],
  ];
  for (const [timeoutMs, given] of cases) {
    assert.equal(vetPhoneRequest({ ...command, timeoutMs } as BridgeRequest).timeoutMs, given);
  }
});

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

test("the page's request passes as it is, the phone's only after the check", async () => {
  const sent: unknown[] = [];
  const send = async (request: unknown): Promise<BridgeResult> => {
    sent.push(request);
    return { ok: true, status: 200, data: {} };
  };
  const {
    bridgeRequest: { page, phone },
  } = bridgeHandlers(send, send);
  const request = { path: "/action_result?id=1", timeoutMs: 5 };
  await page({ sender: { id: 1 } }, request);
  // This is how an absent record arrives from the page.
  await page({ sender: { id: 1 } }, null as unknown as undefined);
  await assert.rejects(async () => phone({ mobile: true, sender: { id: "mobile:a" } }, request));
  assert.deepEqual(sent, [request, {}]);
});
