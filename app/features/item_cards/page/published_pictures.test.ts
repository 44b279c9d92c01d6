import assert from "node:assert/strict";
import { test } from "node:test";
import { createPublishedPictures } from "./published_pictures.ts";

test("a site that kept a card waiting in vain holds up no other card for a while", async () => {
  let time = 0;
  let takes = 5000;
  const asked: string[] = [];
  const picture = createPublishedPictures({
    async load(address) {
      asked.push(address);
      time += takes;
      throw new Error("Image unavailable");
    },
    now: () => time,
  });
  const ask = (address: string) => assert.rejects(picture(address, "Card"));

  await ask("https://silent.example/1.jpg");
  await ask("https://silent.example/2.jpg");
  takes = 100;
  await ask("https://other.example/3.jpg");
  // That one picture has gone says nothing of the others.
  await ask("https://other.example/4.jpg");
  time += 30_000;
  await ask("https://silent.example/5.jpg");

  assert.deepEqual(
    asked.map((address) => address.replace(/\D/g, "")),
    ["1", "3", "4", "5"],
  );
});
