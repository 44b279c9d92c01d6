import type { Page } from "puppeteer-core";
import { openApplication } from "../application.ts";
import { type Figures, inTurns, median } from "../figure.ts";
import { newCodes } from "../items.ts";

const PASTED = 500;
const LIST = '[data-field="validatorBulkInput"]';
/** The first one still meets what the page has thrown away before. */
const COPIES = 5;

/** How long the page answers nobody, at worst, while these are checked and given to everybody. */
const checkAndGive = (page: Page, codes: string[]) =>
  page.evaluate((codes) => {
    const pasteAndClick = async (
      ...[section, field, button, line, answer]: [string, string, string, string, string]
    ) => {
      bench.click(`[data-workspace-section="${section}"]`);
      bench.enter(field, codes.join("\n"));
      const told = bench.find(line);
      told.textContent = "";
      bench.click(button);
      await bench.until(() => told.textContent?.includes(answer));
    };
    return bench.longestSilence(async () => {
      const items = `${codes.length} items`;
      await pasteAndClick("validate", "#validatorBulkInput", "#validatorBulkBtn", "#validatorStatus", items);
      await pasteAndClick(
        "rewards",
        "#boostSerialText",
        "#boostSerialGiveBtn",
        "#boostSerialStatus",
        "accepted",
      );
    });
  }, codes);

export async function* figures(): Figures {
  const { page } = await openApplication();
  await page.select("#boostSerialTo", "all");
  // Once the player pauses, the page gives its memory back, and is slow after that: this one has his hand on the mouse.
  await page.evaluate(() => void setInterval(() => dispatchEvent(new Event("pointermove")), 1000));
  const { shown, given, copied } = await inTurns(12, {
    shown: () =>
      page.evaluate((codes) => bench.longestSilence(() => bench.listItems(codes)), newCodes(PASTED)),
    copied: async () =>
      median(
        await page.evaluate(
          (list, copies) => Array.from({ length: copies }, () => bench.copyTime(list)),
          LIST,
          COPIES,
        ),
      ),
    given: () => checkAndGive(page, newCodes(PASTED)),
  });
  const than = "a copy of their list";
  const without = "the longest time without an answer";
  yield { name: `${PASTED} pasted items shown: ${without}`, ours: shown, baseline: copied, than, aim: 1.5 };
  yield { name: `The same checked and given: ${without}`, ours: given, baseline: copied, than, aim: 1.4 };
}
