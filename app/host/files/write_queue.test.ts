import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { queueSettingsWrite } from "./write_queue.ts";

test("writes of one file follow one another; a failed one stops nobody", async () => {
  const order: string[] = [];
  const step =
    (name: string, wait: number, fails = false) =>
    async () => {
      order.push(`${name} starts`);
      await delay(wait);
      order.push(`${name} ends`);
      if (fails) throw new Error(name);
      return name;
    };
  const first = queueSettingsWrite("a", step("first", 20, true));
  const second = queueSettingsWrite("a", step("second", 0));
  const other = queueSettingsWrite("b", step("other", 0));
  await assert.rejects(first, /first/);
  assert.deepEqual(await Promise.all([second, other]), ["second", "other"]);
  assert.deepEqual(
    order.filter((entry) => !entry.startsWith("other")),
    ["first starts", "first ends", "second starts", "second ends"],
  );
  assert.ok(order.indexOf("other ends") < order.indexOf("first ends"), "another file waits for nobody");
});
