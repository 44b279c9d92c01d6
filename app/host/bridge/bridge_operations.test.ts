import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { bridgeHandlers, vetPhoneRequest } from "./bridge_operations.ts";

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

test("the page's request passes as it is, the phone's only after the check", async () => {
  const sent: unknown[] = [];
  const send = async (request: unknown): Promise<BridgeResult> => {
    sent.push(request);
    return { ok: true, status: 200, data: {} };
  };
  const {
    bridgeRequest: { page, phone },
  } = bridgeHandlers({ requestFromPage: send, requestFromPhone: send, usesTools() {} });
  const request = { path: "/action_result?id=1", timeoutMs: 5 };
  await page({ sender: { id: 1 } }, request);
  // This is how an absent record arrives from the page.
  await page({ sender: { id: 1 } }, null as unknown as undefined);
  await assert.rejects(async () => phone({ mobile: true, sender: { id: "mobile:a" } }, request));
  assert.deepEqual(sent, [request, {}]);
});
