import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import { createPublishedPictures, uploadedScreenshot } from "./published_pictures.ts";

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

test("a site that kept a card waiting in vain holds up no other card until it answers again", async () => {
  let time = 0;
  let takes = 5000;
  let isThere = false;
  const asked: string[] = [];
  const picture = createPublishedPictures({
    async load(address) {
      asked.push(address.replace(/\D/g, ""));
      time += takes;
      if (!isThere) throw new Error("Image unavailable");
      return {} as HTMLImageElement;
    },
    now: () => time,
  });
  const refused = (address: string, reason: RegExp) => assert.rejects(picture(address, "Card"), reason);

  await refused("https://silent.example/1.jpg", /unavailable/);
  await refused("https://silent.example/2.jpg", /does not answer/);
  takes = 100;
  await refused("https://other.example/3.jpg", /unavailable/);
  // That one picture has gone says nothing of the others.
  await refused("https://other.example/4.jpg", /unavailable/);

  time += 30_000;
  takes = 5000;
  await refused("https://silent.example/5.jpg", /does not answer/);
  await refused("https://silent.example/6.jpg", /does not answer/);
  time += 30_000;
  isThere = true;
  await refused("https://silent.example/7.jpg", /does not answer/);
  await picture("https://silent.example/8.jpg", "Card");
  assert.deepEqual(asked, ["1", "3", "4", "5", "7", "8"]);
});
