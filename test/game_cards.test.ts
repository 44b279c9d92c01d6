import assert from "node:assert/strict";
import { after, test } from "node:test";
import type { Page } from "puppeteer-core";
import { pngSize } from "../app/features/item_cards/host/png_size.ts";
import { CARD_WIDTH } from "../app/features/item_cards/shared/card_document.ts";
import { codeOfText } from "../practice/features/item_codes.ts";
import { startPracticeGame } from "../practice/game.ts";
import { newHome, startApplication } from "./application.ts";

const home = await newHome();
const game = await startPracticeGame({ endpointFile: home.endpointFile });
after(game.stop);

const THORNWICK = codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");

const cardOf = (page: Page) => page.evaluate((serial) => zorv.nativeItemPreview(serial), THORNWICK);

test("the game's card of an item stays when the game and the application have ended", async () => {
  const first = await startApplication(home);
  const drawn = await cardOf(first.page);
  assert.ok(drawn.ok, JSON.stringify(drawn));
  assert.equal(drawn.cached, false);
  assert.equal(pngSize(Buffer.from(drawn.image?.base64 ?? "", "base64")).width, CARD_WIDTH);
  const again = await cardOf(first.page);
  assert.deepEqual(again, { ...drawn, cached: true });
  const picture = await first.page.evaluate((serial) => zorv.captureNativeCard({ serial }), THORNWICK);
  assert.deepEqual(picture, drawn.image);
  await first.close();

  game.stop();
  const second = await startApplication(home);
  assert.deepEqual(await cardOf(second.page), { ...drawn, cached: true, offline: true });
});
