/*
 * Times the switch of the whole page to another language against writing each of its text nodes
 * anew with the same words. Both run within the page, one after the other in each turn, after the
 * first translation has arrived.
 */
import { openApplication } from "../application.ts";
import type { Figures } from "../figure.ts";

export async function* figures(): Figures {
  const { page } = await openApplication();
  const times = await page.evaluate(async () => {
    const { zorvI18n } = window as unknown as { zorvI18n: { setLanguage(language: string): void } };
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const rewrite = () => {
      // The walker keeps its place, so without this a second run would start at the last text and
      // find nothing.
      texts.currentNode = document.body;
      while (texts.nextNode()) (texts.currentNode as Text).data += "";
    };
    zorvI18n.setLanguage("de");
    // From then on there is something to translate with.
    await bench.until(() => document.documentElement.lang === "de");
    const ours: number[] = [];
    const baseline: number[] = [];
    // German and French alternate, so each kept turn is a real change: turn -1 sets French and
    // turn 0 German. The four turns below zero are dropped, and the first of them finds the page
    // in German already.
    for (let turn = -4; turn < 20; turn++) {
      const translated = bench.timeOf(() => zorvI18n.setLanguage(turn % 2 ? "fr" : "de"));
      const rewritten = bench.timeOf(rewrite);
      await new Promise(requestAnimationFrame);
      if (turn < 0) continue;
      ours.push(translated);
      baseline.push(rewritten);
    }
    return { ours, baseline };
  });
  yield { name: "The whole page in another language", ...times, than: "its texts written anew", aim: 5.5 };
}
