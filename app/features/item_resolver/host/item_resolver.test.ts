import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createItemResolver } from "./item_resolver.ts";

test("answers go to those who asked, and a thread that has ended is replaced", async () => {
  const script = join(temporaryFolder(), "thread.mjs");
  writeFileSync(
    script,
    `import { parentPort, workerData } from "node:worker_threads";
    parentPort.on("message", ({ texts }) => {
      if (texts[0] === "odd") throw new Error("This broke.");
      parentPort.postMessage({ cards: texts.map((text) => workerData + text) });
    });`,
  );
  const { resolveCards } = createItemResolver(script, "card ");
  const answers = await Promise.allSettled([["a"], ["odd"], ["b", "c"]].map(resolveCards));
  assert.deepEqual(
    answers.map((answer) => (answer.status === "fulfilled" ? answer.value.cards : answer.reason.message)),
    [["card a"], "This broke.", ["card b", "card c"]],
  );
});
