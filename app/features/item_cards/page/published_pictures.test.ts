import assert from "node:assert/strict";
import { test } from "node:test";
import { createPublishedPictures } from "./published_pictures.ts";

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
