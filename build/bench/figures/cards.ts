import type { Page } from "puppeteer-core";
import { newHome, openApplication, startEmptyWindow } from "../application.ts";
import { type Figures, inTurns } from "../figure.ts";
import { newCodes } from "../items.ts";

/** As a list asks for them, which shows the item alone. */
const newCards = (page: Page, count: number) =>
  page.evaluate(async (codes) => {
    const from = performance.now();
    const replies = await Promise.all(codes.map((code) => zorv.nativeItemPreview(code, "item")));
    for (const reply of replies) if (!reply.ok) throw new Error(reply.message);
    return performance.now() - from;
  }, newCodes(count));

/** The game's own cards, which nobody has seen yet. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  const home = await newHome();
  const than = "an empty window";
  // Their browser starts with the first one, and stays.
  const first = [await newCards(page, 1)];
  const { ours, baseline } = await inTurns(3, {
    ours: () => newCards(page, 95),
    baseline: () => startEmptyWindow(home),
  });
  yield { name: "The first card", ours: first, baseline, than, aim: 1.7 };
  yield { name: "95 cards", ours, baseline, than, aim: 7.5 };
}
