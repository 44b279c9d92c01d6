import assert from "node:assert/strict";
import { test } from "node:test";
import { queueSettingsWrite } from "./write_queue.ts";

test("writes of one file follow one another; a failed one stops nobody", async () => {
  const order: string[] = [];
  const step =
    (name: string, waitsFor: () => unknown = () => {}) =>
    async () => {
      order.push(`${name} starts`);
      await waitsFor();
      order.push(`${name} ends`);
      return name;
    };
  const first = queueSettingsWrite(
    "a",
    step("first", async () => {
      // Another file's never waits for this one.
      await other;
      throw new Error("refused");
    }),
  );
  const second = queueSettingsWrite("a", step("second"));
  const other = queueSettingsWrite("b", step("other"));
  await assert.rejects(first, /refused/);
  assert.deepEqual(await Promise.all([second, other]), ["second", "other"]);
  assert.deepEqual(order, ["first starts", "other starts", "other ends", "second starts", "second ends"]);
});
