/*
 * Reads the memory of the host process twice, after its start and after 500 listed items and 95
 * cards, each time beside a Node.js process that does nothing. Both processes stay the same
 * throughout, so the second reading shows what the work has added.
 */
import { setTimeout as delay } from "node:timers/promises";
import { openApplication, startIdleNode } from "../application.ts";
import { type Figures, inTurns } from "../figure.ts";
import { newCodes } from "../items.ts";
import { memoryOf } from "../metrics.ts";

/** What the host holds beside the game, once the player has looked at his items. */
export async function* figures(): Figures {
  const { page, host } = await openApplication();
  const idle = await startIdleNode();
  const look = () =>
    inTurns(10, {
      async ours() {
        // The pause spreads the ten readings over two seconds or more, so they do not all catch
        // the same moment.
        await delay(200);
        return memoryOf(host.pid);
      },
      baseline: async () => memoryOf(idle.pid),
    });
  const than = "an idle Node.js";
  yield { name: "Memory of the host after its start", ...(await look()), than, aim: 2.2, unit: "MB" };

  // This waits until each item has its words, and the cards below are awaited too, so the second
  // look starts after the work.
  await page.evaluate((codes) => bench.listItems(codes), newCodes(500));
  await page.evaluate(async (codes) => {
    await Promise.all(codes.map((code) => zorv.nativeItemPreview(code, "item")));
  }, newCodes(95));
  yield { name: "… after 500 items and 95 cards", ...(await look()), than, aim: 2.9, unit: "MB" };
}
