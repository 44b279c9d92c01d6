/*
 * Measures what the page works for one pointer move while a panel is held, against setting the
 * panel's position by its style alone. The real mouse picks the panel up and lets it go; in
 * between, made-up pointer events are sent to it from within the page, where both times are taken
 * in the same turn.
 */
import { changeLayout } from "../../../test/page_steps.ts";
import { openApplication } from "../application.ts";
import type { Figures } from "../figure.ts";

/** What the page works for each move of a panel that the player drags across all others of its tab. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  await changeLayout(page);
  // On the first tab, panels share their places.
  await page.evaluate(() => bench.click('[data-tab="player-movement"]'));
  const title = await page.waitForSelector(".tab-panel.active .zorv-panel-title");
  const { x = 0, y = 0 } = (await title?.boundingBox()) ?? {};
  await page.mouse.move(x + 20, y + 10);
  await page.mouse.down();
  // Pressing is followed by a move of 20 pixels each way, and the measurement waits until the page
  // marks a panel as held.
  await page.mouse.move(x + 40, y + 30);
  await page.waitForSelector(".zorv-held");
  const times = await page.evaluate(async () => {
    const ours: number[] = [];
    const baseline: number[] = [];
    const held = bench.find(".zorv-held");
    // The 50 turns below zero warm the page up and are dropped; 200 are kept.
    for (let turn = -50; turn < 200; turn++) {
      // The kept turns sweep the same path every 50 moves. Turn 60 gives x = 100 + 200 = 300 and y
      // = 200 + 80 = 280.
      const [clientX, clientY] = [100 + ((turn * 20) % 1000), 200 + ((turn * 8) % 400)];
      const move = new PointerEvent("pointermove", { bubbles: true, clientX, clientY, buttons: 1 });
      const moved = bench.timeOf(() => held.dispatchEvent(move));
      // The plain move overwrites what the page has set, so the page's own value is kept here and
      // put back before the next move.
      const { translate } = held.style;
      const plain = bench.timeOf(() => {
        held.style.translate = `${turn}px ${turn}px`;
      });
      held.style.translate = translate;
      await new Promise(requestAnimationFrame);
      if (turn < 0) continue;
      ours.push(moved);
      baseline.push(plain);
    }
    return { ours, baseline };
  });
  await page.mouse.up();
  yield { name: "A panel dragged, each move", ...times, than: "one moved by its style alone", aim: 6 };
}
