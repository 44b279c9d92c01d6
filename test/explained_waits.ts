import { setTimeout as delay } from "node:timers/promises";
import type { Page } from "puppeteer-core";

/** What a player would tell of a page on which something doesn't come. */
const describe = (page: Page, wanted: unknown): Promise<string> =>
  page.evaluate(
    async (wanted) => {
      // Waits look at the page with each frame that it draws, so that they see nothing of one that draws none.
      const draws = await Promise.race([
        new Promise((resolve) => requestAnimationFrame(() => resolve(true))),
        new Promise((resolve) => setTimeout(resolve, 5000, false)),
      ]);
      const shown = (selector: string) =>
        Array.from(document.querySelectorAll(selector))
          .filter((element) => element.checkVisibility({ visibilityProperty: true }))
          .map(({ textContent }) => textContent?.replace(/\s+/g, " ").trim().slice(0, 300))
          .filter(Boolean);
      /** The longest beginning of the selector that finds something: ".answer" for ".answer.ok". */
      const nearest = () => {
        for (let part = wanted; part; part = part.slice(0, -1)) {
          try {
            // Of a name, too, the beginning tells what was meant.
            const found = [...document.querySelectorAll(part.replace(/#([\w-]+)$/, '[id^="$1"]'))];
            if (found.length)
              return { [part]: found.slice(0, 3).map(({ outerHTML }) => outerHTML.slice(0, 200)) };
          } catch {
            // Cut off there, it is no selector.
          }
        }
        return undefined;
      };
      return JSON.stringify({
        nearest: nearest(),
        draws,
        visible: document.visibilityState,
        title: shown(".tab-panel.active :is(h1, h2)").slice(0, 3),
        lines: shown(".line"),
        dialogs: shown("dialog[open]"),
        focus: document.activeElement?.outerHTML.slice(0, 200),
        // biome-ignore lint/performance/useDomNodeTextContent: what the player can't see is none of it.
        text: document.querySelector<HTMLElement>(".tab-panel.active")?.innerText.slice(0, 1000),
      });
    },
    typeof wanted === "string" ? wanted : "",
  );

/** The first argument of all but `waitForFunction` is a selector. */
const WAITS = ["waitForFunction", "waitForSelector", "click", "select", "type"] as const;

/** A page that a dialog of the browser's holds up answers nobody. */
const ANSWER_MS = 10_000;

class InVain extends Error {}

/** Nobody can look at the page of a run that has ended: what was waited for in vain says what stood there instead. */
export function explainWaits(page: Page): Page {
  for (const name of WAITS) {
    const wait = page[name].bind(page) as (...args: unknown[]) => Promise<unknown>;
    const explained = (...args: unknown[]) =>
      wait(...args).catch(async (error: Error) => {
        // Some wait by means of another.
        if (error instanceof InVain) throw error;
        const told = await Promise.race([
          describe(page, args[0]).catch(() => "the page is gone"),
          delay(ANSWER_MS, "the page answers nobody", { ref: false }),
        ]);
        throw new InVain(`${name} ${args[0]}: ${error.message}: ${told}`, { cause: error });
      });
    Object.assign(page, { [name]: explained });
  }
  return page;
}
