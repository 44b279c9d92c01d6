import assert from "node:assert/strict";
import { test } from "node:test";
import { createJobQueue } from "./job_queue.ts";

test("no more jobs run at once than may, and a failed one makes room as well", async () => {
  const inTurn = createJobQueue(2);
  const begun: number[] = [];
  let running = 0;
  let most = 0;
  const job = (number: number) => async () => {
    begun.push(number);
    most = Math.max(most, ++running);
    await new Promise((resolve) => setTimeout(resolve, 2));
    running--;
    if (number === 1) throw new Error("failed");
    return number;
  };
  const ended = await Promise.allSettled([0, 1, 2, 3, 4].map((number) => inTurn(job(number))));
  assert.deepEqual([begun, most], [[0, 1, 2, 3, 4], 2]);
  assert.deepEqual(
    ended.map((end) => (end.status === "fulfilled" ? end.value : String(end.reason))),
    [0, "Error: failed", 2, 3, 4],
  );
  assert.equal(await inTurn(job(5)), 5);
});
