import assert from "node:assert/strict";
import { after, test } from "node:test";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { openCardWindow } from "../app/features/item_cards/host/capture/card_window.ts";
import { createNativeCardCapture } from "../app/features/item_cards/host/capture/native_card_capture.ts";
import { pngSize } from "../app/features/item_cards/host/picture_size.ts";
import { temporaryFolder } from "./temporary_folder.ts";

const window = openCardWindow({
  executable: findBrowser(),
  dataFolder: temporaryFolder(),
  serve: () => undefined,
  pixelRatio: 1,
});
const { toPng, close } = createNativeCardCapture(async () => window);
after(close);

/** What the browser writes in another form, so that it can be read again. */
const pictureIn = async (type: string): Promise<Buffer> => {
  const written = await window.run(`(() => {
    const canvas = document.createElement("canvas");
    canvas.width = 40;
    return canvas.toDataURL("${type}");
  })()`);
  const [head, base64 = ""] = String(written).split(",");
  assert.equal(head, `data:${type};base64`);
  return Buffer.from(base64, "base64");
};

test("a picture from elsewhere is read in any form, but never as a document", async () => {
  for (const type of ["image/png", "image/jpeg", "image/webp"]) {
    const png = Buffer.from(await toPng(await pictureIn(type)), "base64");
    assert.equal(png.subarray(1, 4).toString(), "PNG", type);
    assert.deepEqual(pngSize(png), { width: 40, height: 150 });
  }
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><script>0</script></svg>';
  for (const text of [drawing, "", '"; location = "about:blank']) {
    await assert.rejects(toPng(Buffer.from(text)), text);
  }
});
