import assert from "node:assert/strict";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, before, test } from "node:test";
import { type Browser, startBrowser } from "../app/desktop/browser.ts";
import { servePrivateOrigins } from "../app/desktop/private_origins.ts";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { serveCards } from "../app/features/item_cards/host/index.ts";
import {
  CARD_ADDRESS,
  CARD_ORIGIN,
  CARD_WIDTH,
  type CardRenderResult,
} from "../app/features/item_cards/shared/card_document.ts";

const folder = await mkdtemp(join(tmpdir(), "zorv-cards-"));
let browser: Browser;
before(async () => {
  browser = startBrowser(findBrowser(), {
    dataFolder: folder,
    windowClass: "cards",
    firstPage: "data:text/html,",
    bounds: { width: CARD_WIDTH, height: 1200 },
    headless: true,
    devtoolsPort: undefined,
  });
  const { session } = await browser.firstPage;
  const cards = serveCards({ root: "app/resources/native_card_ui", built: "dist/card" });
  await servePrivateOrigins(session, { [CARD_ORIGIN]: cards }, Promise.resolve());
  await session.send("Page.navigate", { url: CARD_ADDRESS });
  await run(
    'document.readyState === "complete" || new Promise((loaded) => { onload = () => loaded(true); })',
  );
});
after(async () => {
  await browser.close();
  await rm(folder, { recursive: true, maxRetries: 10 });
});

async function run(expression: string): Promise<unknown> {
  const { session } = await browser.firstPage;
  const { result, exceptionDetails } = await session.send("Runtime.evaluate", {
    expression,
    awaitPromise: true,
    returnByValue: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  return result.value;
}

test("the game's words are shown as text, but for their markup", async () => {
  const model = {
    name: "Thornwick <b>",
    damagetype1: "fire",
    damagetype2: "",
    showelement1: true,
    elementtext: "<img src=x onerror=alert(1)>",
    redtext: "",
  };
  const drawn = (await run(`renderNativeCard(${JSON.stringify(model)}, templates)`)) as CardRenderResult;
  assert.deepEqual([drawn.errors, drawn.name, drawn.width], [[], model.name, CARD_WIDTH]);
  assert.equal(await run('document.querySelector(".item_card_element_text").textContent'), model.elementtext);
});
