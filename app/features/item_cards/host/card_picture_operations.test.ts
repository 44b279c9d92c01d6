/*
 * Drives the picture handlers with a local server as the code site and with sources whose answers
 * depend on the serial. The serial holds the path of the published picture, and the path tells the
 * server which size to claim and how many bytes to send. The converter then gives the number of
 * bytes as the width, so an expected width of 300 shows that all 300 bytes came through. Where
 * that way fails, the game's card must follow, or the game's own error.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { CardCaptureResult, NativePreviewRecord } from "../shared/card_pictures.ts";
import { cardPictureHandlers } from "./card_picture_operations.ts";

/**
 * Equal to the limit in the handlers, so that the cases can sit on it and one byte above it.
 */
const LARGEST = 16 * 1024 * 1024;

/** As much of a PNG file as tells its size. */
const png = (width: number, height: number) => {
  // These 24 bytes end with the width at 16 and the height at 20. Latin1 keeps the first character
  // a single byte; UTF-8 would make it two and shift both places.
  const file = Buffer.from("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\0\0\0\0\0", "latin1");
  file.writeUInt32BE(width, 16);
  file.writeUInt32BE(height, 20);
  return file.toString("base64");
};

/** Paths read "/QEB/300/40/1234": the width and the height of the picture, and how many bytes come. */
const server = createServer(({ url = "" }, response) => {
  // The path begins with a slash, so the first piece is empty; the second is the catalog's name.
  const [, , width = "", height, size] = url.split("/");
  const picture =
    width === "text" ? Buffer.from("<html>") : Buffer.from(png(Number(width), Number(height)), "base64");
  response.statusCode = width === "404" ? 404 : 200;
  // The given length pads the 24 bytes with zeros, here to 300 or to many megabytes.
  response.end(Buffer.concat([picture], Number(size)));
});
// Port 0 lets the system choose a free one, which is known only once the server listens.
await once(server.listen(0, "127.0.0.1"), "listening");
after(() => server.close());
const { port } = server.address() as AddressInfo;

const page = { sender: { id: 1 } };
const built: CardCaptureResult = {
  ok: true,
  base64: png(546, 700),
  width: 546,
  height: 700,
  cssWidth: 546,
  cssHeight: 700,
  layout: "compact",
  expandedSections: [],
  warnings: [],
};

/** Each code is the path of its published picture; the game knows all codes but "@Uunknown". */
const sources = {
  // Where the page gets them, from an origin that its window alone knows.
  sites: {
    codeSite: `http://127.0.0.1:${port}`,
    rollSite: "https://rolls.test",
    communityLibrary: "https://library.test",
  },
  async lookup([serial]: readonly unknown[]) {
    if (serial === "@Ubroken") throw new Error("The catalogs can't be read.");
    const path = String(serial).slice(2);
    return [
      { serial: String(serial), ...(path.includes("/") && { image: `https://codes.zorv.localhost${path}` }) },
    ];
  },
  async toPng(file: Uint8Array) {
    if (file.length === 31) throw new Error("This is no picture.");
    return png(file.length, 40);
  },
  async resolvedNativePreview(serial: string) {
    if (serial === "@Uunknown") throw new Error("The game is not open.");
    return { serial, ...(serial !== "@Uno-image" && { image: built }) } as NativePreviewRecord;
  },
};

test("the catalog's picture comes first, and whatever is wrong with it, the game's card follows", async () => {
  const { captureNativeCard } = cardPictureHandlers(sources);
  const published = (width: number) => ({ ok: true, base64: png(width, 40), width, height: 40 });
  const failed = (message: string) => ({ ok: false, message });
  // 25000 by 25000 is 625,000,000 pixels, far above the 33,177,600 allowed, though the file has
  // only 300 bytes. The picture at 404 is whole, so its status alone must rule it out. At 31 bytes
  // the converter throws.
  for (const [serial, picture] of [
    ["@U/QEB/300/40/300", published(300)],
    [`@U/QEB/300/40/${LARGEST}`, published(LARGEST)],
    [`@U/QEB/300/40/${LARGEST + 1}`, built],
    ["@U/QEB/25000/25000/300", built],
    ["@U/QEB/text/40/300", built],
    ["@U/QEB/404/40/300", built],
    ["@U/QEB/300/40/31", built],
    ["@Ubroken", built],
    ["@Uunlisted", built],
    ["@Uunknown", failed("The game is not open.")],
    ["@Uno-image", failed("Card capture failed.")],
    ["", failed("An exact item serial is required")],
  ] as const) {
    assert.deepEqual(await captureNativeCard(page, { serial }), picture, serial);
  }
});

test("a picture is saved where the user wants it", async () => {
  const path = join(temporaryFolder(), "card.png");
  const saveTo = (chosen: string | undefined) =>
    cardPictureHandlers(sources, async () => chosen).saveNativeCardScreenshot(page, { serial: "@Uunlisted" });
  assert.deepEqual(await saveTo(undefined), { ok: false, cancelled: true });
  assert.deepEqual(await saveTo(path), { ok: true, path });
  assert.equal(readFileSync(path, "base64"), built.base64);
  // Depends on the save before it: the path is now a file, so nothing can be written below it.
  assert.equal((await saveTo(join(path, "below a file"))).ok, false);
});

test("nobody is asked where to put a picture that there is not", async () => {
  // The handler would catch this failure and reply with its message, so it is the comparison below
  // that shows nobody was asked.
  const { saveNativeCardScreenshot } = cardPictureHandlers(sources, () => assert.fail("There is none"));
  const reply = await saveNativeCardScreenshot(page, { serial: "@Uunknown" });
  assert.deepEqual(reply, { ok: false, message: "The game is not open." });
});
