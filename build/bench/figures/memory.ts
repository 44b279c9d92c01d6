import type { ChildProcess } from "node:child_process";
import { execFileSync } from "node:child_process";
import { setTimeout as delay } from "node:timers/promises";
import { openApplication, startIdleNode } from "../application.ts";
import { type Figures, inTurns } from "../figure.ts";
import { newCodes } from "../items.ts";

/** Resident memory in megabytes, as the system counts it. */
const memoryOf = ({ pid }: ChildProcess): number =>
  Number(execFileSync("ps", ["-o", "rss=", "-p", String(pid)])) / 1024;

/** What the host holds beside the game, once the player has looked at his items. */
export async function* figures(): Figures {
  const { page, host } = await openApplication();
  const idle = await startIdleNode();
  const look = () =>
    inTurns(10, {
      async ours() {
        await delay(200);
        return memoryOf(host);
      },
      baseline: async () => memoryOf(idle),
    });
  const than = "an idle Node.js";
  yield { name: "Memory of the host after its start", ...(await look()), than, aim: 2.2, unit: "MB" };

  await page.evaluate((codes) => bench.listItems(codes), newCodes(500));
  await page.evaluate(async (codes) => {
    for (const code of codes) await zorv.nativeItemPreview(code);
  }, newCodes(10));
  yield { name: "… after 500 items and 10 cards", ...(await look()), than, aim: 2.9, unit: "MB" };
}
