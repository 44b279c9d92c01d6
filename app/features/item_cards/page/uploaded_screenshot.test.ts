import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import { uploadedScreenshot } from "./uploaded_screenshot.ts";

const sites = async () => ({
  codeSite: "https://codes.test",
  rollSite: "https://rolls.test",
  communityLibrary: "https://library.test",
});
const serial = "@Ugr-ü";
const item = {
  serial,
  image_url: "https://library.test/images/0a",
  image_serial_hash: createHash("sha256").update(serial).digest("hex"),
};

test("a screenshot shows this very item, or is none", async () => {
  assert.deepEqual(await uploadedScreenshot(item, sites), { address: item.image_url, source: "" });
  const named = await uploadedScreenshot({ ...item, image_source: "Bob" }, sites);
  assert.equal(named?.source, "Bob");
  const inline = "data:image/jpeg;base64,AAAA";
  assert.equal((await uploadedScreenshot({ ...item, image_url: inline }, sites))?.address, inline);
  for (const other of [
    { serial: "@Ugr-u" },
    { image_serial_hash: undefined },
    { image_url: "data:image/png;base64,AAAA" },
  ]) {
    assert.equal(await uploadedScreenshot({ ...item, ...other }, sites), undefined);
  }
});
