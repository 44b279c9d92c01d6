import assert from "node:assert/strict";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, test } from "node:test";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { captureModel } from "../app/features/item_cards/host/capture/capture_model.ts";
import { openCardWindow } from "../app/features/item_cards/host/capture/card_window.ts";
import { CARD_WIDTH } from "../app/features/item_cards/shared/card_document.ts";
import type { NativeCardModel } from "../app/features/item_cards/shared/card_model.ts";

/** Its cards are as high as their level says: red, and blue from 2048 pixels on. */
const DOCUMENT = `<!doctype html>
<style>html, body { height: 100vh; margin: 0; overflow: hidden }</style>
<div id="card-host"></div>
<script>
  const templates = {};
  async function renderNativeCard({ name, level }) {
    if (name === "Broken") throw new Error("No such template");
    const card = document.createElement("div");
    card.style = "width: 500px; height: " + level + "px; background: linear-gradient(red 2048px, blue 2048px)";
    document.getElementById("card-host").replaceChildren(card);
    return { errors: [], warnings: [name], layout: "compact", expandedSections: [], height: Number(level) };
  }
</script>`;

const dataFolder = await mkdtemp(join(tmpdir(), "zorv-capture-"));
const window = openCardWindow({
  executable: findBrowser(),
  dataFolder,
  pixelRatio: 2,
  serve: () => ({ headers: { "Content-Type": "text/html" }, body: DOCUMENT }),
});
after(async () => {
  await window.close();
  await rm(dataFolder, { recursive: true, maxRetries: 10 });
});

const capture = (name: string, level: string) => captureModel(window, { name, level } as NativeCardModel, {});

/** Red, green, blue and how opaque it is, in one place of the picture. */
const colour = (base64: string, x: number, y: number) =>
  window.run(`(async () => {
    const image = new Image();
    image.src = "data:image/png;base64,${base64}";
    await image.decode();
    const context = document.createElement("canvas").getContext("2d");
    context.drawImage(image, -${x}, -${y});
    return [...context.getImageData(0, 0, 1, 1).data];
  })()`);

test("a long card is put together from its parts, and see-through where it is not", async () => {
  const { base64, ...facts } = await capture("Long", "2100");
  assert.deepEqual(facts, {
    ok: true,
    width: 2 * CARD_WIDTH,
    height: 4200,
    cssWidth: CARD_WIDTH,
    cssHeight: 2100,
    layout: "compact",
    expandedSections: [],
    warnings: ["Long"],
  });
  assert.deepEqual(await colour(base64, 999, 4095), [255, 0, 0, 255]);
  assert.deepEqual(await colour(base64, 999, 4096), [0, 0, 255, 255]);
  assert.deepEqual(await colour(base64, 1001, 4199), [0, 0, 0, 0]);
});

test("the next card is drawn as if it were the first", async () => {
  await assert.rejects(capture("Broken", "1"), { message: "No such template" });
  const { base64, height } = await capture("Short", "99.5");
  assert.equal(height, 200);
  assert.deepEqual(await colour(base64, 0, 0), [255, 0, 0, 255]);
});
