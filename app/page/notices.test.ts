import assert from "node:assert/strict";
import { test } from "node:test";
import { queueNotice } from "./notices.ts";

test("notices wait for each other, also for one that fails", async (context) => {
  context.mock.method(console, "warn", () => {});
  const seen: string[] = [];
  let closeWelcome = () => {};
  queueNotice(() => new Promise<void>((resolve) => (closeWelcome = resolve)));
  queueNotice(() => {
    seen.push("update");
    throw new Error("no such dialog");
  });
  const last = queueNotice(() => seen.push("phone"));
  await new Promise(setImmediate);
  assert.deepEqual(seen, []);
  closeWelcome();
  await last;
  assert.deepEqual(seen, ["update", "phone"]);
});
