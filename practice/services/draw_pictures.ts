/** Draws the library's pictures anew. After `npm run build`: `node --import tsx practice/services/draw_pictures.ts`. */

import { mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, parse } from "node:path";
import { findBrowser } from "../../app/desktop/system/find_browser.ts";
import { openCardWindow } from "../../app/features/item_cards/host/capture/card_window.ts";
import { createNativeCardCapture } from "../../app/features/item_cards/host/capture/native_card_capture.ts";
import { serveCards } from "../../app/features/item_cards/host/index.ts";
import { widgetOf } from "../features/item_widget.ts";
import { inventedItems } from "./invented_items.ts";

/**
 * Relative to the working directory, as are the card's resource folders below, so the script has
 * to be started from the root of the project.
 */
const PICTURES = "practice/services/pictures";

/** The card's see-through edge gets the colour of its surroundings. */
const asJpeg = (png: string): string => `(async () => {
  const picture = new Image();
  picture.src = "data:image/png;base64,${png}";
  await picture.decode();
  const canvas = document.createElement("canvas");
  canvas.width = picture.width;
  canvas.height = picture.height;
  const context = canvas.getContext("2d");
  context.fillStyle = "#101725";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0);
  return canvas.toDataURL("image/jpeg", 0.7).split(",")[1];
})()`;

const dataFolder = mkdtempSync(join(tmpdir(), "zorv-pictures-"));
const window = openCardWindow({
  executable: findBrowser(),
  dataFolder,
  serve: serveCards({ root: "app/resources/native_card_ui", built: "dist/card" }),
  pixelRatio: 1,
});
/**
 * Capturing gets the window that is already open, so the loop below can run its own script in the
 * same one.
 */
const { capture, close } = createNativeCardCapture(async () => window);
// The files that are there decide what is drawn: `12.jpg` is drawn anew for the item of type 12,
// and an item without a file gets no picture. A name that is no number becomes NaN, which equals
// no type, and ends the run with the error below.
for (const file of readdirSync(PICTURES)) {
  const item = inventedItems.find(({ type }) => type === Number(parse(file).name));
  const widget = item && widgetOf(item.serial);
  if (!widget) throw new Error(`${file} is named after no invented item`);
  const { base64 } = await capture(widget);
  // The page hands back the JPEG as Base64 without its data URL prefix, and `writeFileSync`
  // decodes it while replacing the old picture.
  writeFileSync(join(PICTURES, file), String(await window.run(asJpeg(base64))), "base64");
}
await close();
// Only after closing, as Windows deletes no file that a browser still holds open; the retries
// cover files that are released a little late.
rmSync(dataFolder, { recursive: true, force: true, maxRetries: 10 });
