/*
 * Times how long the application needs to give item cards to the page, and sets that against the
 * least a browser would need. The first card is set against opening an empty window, and a batch
 * of 95 against drawing one finished card as many times. Both figures share one page and one home
 * folder. The order matters: the first card has to be asked for before anything else, because the
 * browser behind the cards starts with it and then stays.
 */
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { findBrowser } from "../../../app/desktop/system/find_browser.ts";
import { openCardWindow } from "../../../app/features/item_cards/host/capture/card_window.ts";
import { fromNativeWidget } from "../../../app/features/item_cards/host/capture/native_widget_card_model.ts";
import { serveCards } from "../../../app/features/item_cards/host/index.ts";
import { ITEM_PLACE } from "../../../app/features/item_cards/shared/card_document.ts";
import { newHome, openApplication, startWindow } from "../application.ts";
import { type Figures, inTurns, timeOf } from "../figure.ts";
import { newCodes } from "../items.ts";

const CARDS = 95;

/** As a list asks for them, which shows the item alone. */
const newCards = (page: Page, count: number) =>
  page.evaluate(async (codes) => {
    const from = performance.now();
    // The codes go out together, so the time runs until the last reply is in and is not a sum over
    // the cards.
    const replies = await Promise.all(codes.map((code) => zorv.nativeItemPreview(code, "item")));
    // A refusal could come back sooner than a drawn card and make the time look good, so a single
    // one ends the measurement.
    for (const reply of replies) if (!reply.ok) throw new Error(reply.message);
    return performance.now() - from;
  }, newCodes(count));

/** A finished card in a browser like that of the application, of which copies are drawn. */
async function openDrawnCard(page: Page, home: string) {
  const widget = await page.evaluate(async (code) => {
    const reply = await zorv.nativeItemPreview(code, "item");
    return reply.ok && reply.widget;
  }, newCodes(1)[0] ?? "");
  const window = openCardWindow({
    executable: findBrowser(),
    dataFolder: join(home, "cards"),
    serve: serveCards({ root: "app/resources/native_card_ui", built: "dist/card" }),
    pixelRatio: 1,
  });
  const model = JSON.stringify(fromNativeWidget(widget, { allowMissingArtwork: true }));
  // Both names are put on globalThis because drawAgain runs a later script in the same window and
  // finds them there. The children are spread into an array since the live collection would change
  // as soon as they are replaced.
  await window.run(`renderNativeCard(${model}, templates).then(() => {
    globalThis.shown = document.getElementById("card-host");
    globalThis.drawn = [...shown.children];
  })`);
  return {
    async drawAgain(): Promise<void> {
      // Copies go in and the first parts stay untouched, so each round draws from the same source.
      await window.run("shown.replaceChildren(...drawn.map((part) => part.cloneNode(true)))");
      await window.picture(ITEM_PLACE, "webp");
    },
    close: window.close,
  };
}

/** The game's own cards, which nobody has seen yet. */
export async function* figures(): Figures {
  const { page } = await openApplication();
  const home = await newHome();
  // Their browser starts with the first one, and stays.
  const first = [await newCards(page, 1)];
  const windows = await inTurns(3, { empty: () => startWindow(home) });
  yield { name: "The first card", ours: first, baseline: windows.empty, than: "an empty window", aim: 1.7 };

  const card = await openDrawnCard(page, home);
  try {
    const cards = await inTurns(5, {
      ours: () => newCards(page, CARDS),
      baseline: () =>
        timeOf(async () => {
          // One copy after another, while the cards above are asked for together.
          for (let count = 0; count < CARDS; count++) await card.drawAgain();
        }),
    });
    yield { name: `${CARDS} cards`, ...cards, than: "as many copies of one, drawn", aim: 1.6 };
  } finally {
    await card.close();
  }
}
