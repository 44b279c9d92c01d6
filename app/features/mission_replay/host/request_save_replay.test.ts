import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeRequest, BridgeResult } from "../../../shared/bridge.ts";
import { createRequestSaveReplay } from "./request_save_replay.ts";

const RESULT = `/action_result?id=${"0a".repeat(16)}`;
const queued = { ok: true, queued: true, result_url: RESULT };

/** A game that gives these replies one after the other, the last one for ever, on a clock that only waiting moves. */
function gameThat(...replies: (BridgeResult["data"] | Partial<BridgeResult>)[]) {
  let time = 0;
  const requests: BridgeRequest[] = [];
  const failures: object[] = [];
  const request = createRequestSaveReplay({
    async requestBridge(request = {}) {
      const reply = replies[Math.min(requests.length, replies.length - 1)] ?? {};
      requests.push(request);
      return { ok: true, status: 200, ...("data" in reply ? reply : { data: reply }) } as BridgeResult;
    },
    commandFailure: (failure) => failures.push(failure),
    now: () => time,
    async wait(milliseconds) {
      time += milliseconds;
    },
  });
  return { request, requests, failures, time: () => time };
}

test("a command is sent once, and its answer returned", async () => {
  const { request, requests } = gameThat({ ok: false, message: "No." });
  assert.deepEqual(await request("travel", { id: "a" }), { ok: false, message: "No." });
  const payload = { action: "travel", payload: { id: "a" }, timeout: 15 };
  assert.deepEqual(requests, [{ method: "POST", path: "/action", payload, timeoutMs: 20_000 }]);
});

test("a command that the game puts off is followed until it has run", async () => {
  const waiting = { state: "queued" };
  const away = { ok: false, status: 0, data: { ok: false } };
  const done = { state: "completed", result: { ok: false, error: "Stuck." } };
  const { request, requests, failures, time } = gameThat(queued, waiting, away, done);
  assert.deepEqual(await request("travel"), { ok: false, error: "Stuck." });
  assert.equal(time(), 500);
  assert.deepEqual(requests[3], { method: "GET", path: RESULT, timeoutMs: 8000 });
  assert.deepEqual(failures, [{ action: "travel", status: 200, message: "Stuck." }]);
});

test("whoever can't learn how a command went fails, and sends nothing more", async () => {
  const { request, requests, time } = gameThat(queued, { state: "queued" });
  await assert.rejects(request("travel"), {
    message: "Replay action is still unconfirmed; it will not be resent.",
  });
  assert.equal(time(), 20_000);
  assert.equal(requests.filter(({ method }) => method === "POST").length, 1);

  for (const result_url of [RESULT.toUpperCase(), `${RESULT}&x=1`, "/status", undefined]) {
    const odd = gameThat({ ...queued, result_url });
    await assert.rejects(odd.request("travel"), {
      message: "Unexpected replay result reference; inspect status before continuing",
    });
    assert.equal(odd.requests.length, 1);
  }
});
