/*
 * Holds pictureSize to the same answer for one picture in five encodings, then to the size of a
 * photograph on disk, and to nothing for files that are cut short or of another form.
 */
import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { test } from "node:test";
import { pictureSize } from "./picture_size.ts";

/** A red picture of 30 by 20 pixels, in each form. */
const FORMS = {
  png: "iVBORw0KGgoAAAANSUhEUgAAAB4AAAAUCAYAAACaq43EAAAAPklEQVR4AezSoQ0AQAhD0QuS/Ye6rcDXl5pPgsCU5KX1uyex9ULD4zN4qKG2CVAuG60GQ60ithtqG60Gx6gXAAD//22ftF0AAAAGSURBVAMA77c303ey8c8AAAAASUVORK5CYII=",
  gif: "R0lGODlhHgAUAAAAACwAAAAAAQABAAA=",
  lossy:
    "UklGRkIAAABXRUJQVlA4IDYAAAAQAwCdASoeABQAPzmWw1mvKqejqAgB4CcJZQDH5BanFAAA/ueL+wwmCdf9Xfnb9T5/zrfgAAA=",
  lossless: "UklGRh4AAABXRUJQVlA4TBEAAAAvHcAEAAdQhSJXof+BiOh/AAA=",
  extended:
    "UklGRnIAAABXRUJQVlA4WAoAAAAQAAAAHQAAEwAAQUxQSBMAAAABDzCAERFCIEA4l25AQET/I+EFAFZQOCA4AAAAEAMAnQEqHgAUAD8Zcq1TrKakIrfoAZAjCWQAzjhAkAtAAP7paR2HJtdff+4P6Yf6Yal/uxQ9AAA=",
};

test("a picture's size is read from its header, whatever its form", () => {
  for (const [form, file] of Object.entries(FORMS)) {
    const bytes = Buffer.from(file, "base64");
    assert.deepEqual(pictureSize(bytes), { width: 30, height: 20 }, form);
    // Nine bytes are fewer than the 16 that the PNG and WebP patterns need. The GIF pattern
    // matches, but its height takes bytes 8 and 9, and the failed read gives nothing.
    assert.equal(pictureSize(bytes.subarray(0, 9)), undefined, form);
  }
  const photograph = readFileSync("practice/services/pictures/13.jpg");
  assert.deepEqual(pictureSize(photograph), { width: 546, height: 642 });
  // The cut photograph still begins as a JPEG, but the search for its frame runs off the end.
  for (const file of [photograph.subarray(0, 100), Buffer.from("<svg>"), Buffer.alloc(0)]) {
    assert.equal(pictureSize(file), undefined);
  }
});
