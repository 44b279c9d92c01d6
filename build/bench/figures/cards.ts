import type { Page } from "puppeteer-core";
import { newHome, openApplication, startEmptyWindow } from "../application.ts";
import { type Figures, inTurns, timeOf } from "../figure.ts";
import { newCodes } from "../items.ts";

/** A picture of as many pixels, of what stands there already. */
const plainPicture = (page: Page) =>
  timeOf(() =>
    page.screenshot({
      clip: { x: 0, y: 0, width: 500, height: 750 },
      optimizeForSpeed: true,
      encoding: "base64",
    }),
  );

const newPicture = (page: Page) =>
  page.evaluate(async (code) => {
    const from = performance.now();
    const reply = await zorv.nativeItemPreview(code);
    if (!reply.ok) throw new Error(reply.message);
    return performance.now() - from;
  }, newCodes(1)[0] ?? "");

/** The game's own cards: their pictures, and lists of them. */
export async function* figures(): Figures {
  const emptyHome = await newHome();

  const first = await inTurns(3, {
    async ours() {
      const { page, close } = await openApplication();
      const time = await newPicture(page);
      await close();
      return time;
    },
    baseline: () => startEmptyWindow(emptyHome),
  });
  yield { name: "The first picture of a card", ...first, than: "an empty window", aim: 2.5 };

  const { page } = await openApplication();
  const next = await inTurns(20, {
    ours: () => newPicture(page),
    baseline: () => plainPicture(page),
  });
  yield { name: "The next pictures", ...next, than: "a plain picture of a page", aim: 2 };

  // Somebody scrolls through a list and looks at each card.
  const scrolled = await inTurns(4, {
    ours: () =>
      page.evaluate(async (codes) => {
        await bench.listItems(codes);
        return bench.longestSilence(async () => {
          for (const card of document.querySelectorAll('[data-field="validatorBulkInput"] .code-card')) {
            card.scrollIntoView({ block: "nearest" });
            await bench.until(() => card.querySelector(".item-card-thumbnail"));
          }
        });
      }, newCodes(12)),
    baseline: () => page.evaluate(() => bench.copyTime('[data-field="validatorBulkInput"]')),
  });
  const than = "a copy of the list";
  yield { name: "Cards scrolled through: the longest time without an answer", ...scrolled, than, aim: 3 };
}
