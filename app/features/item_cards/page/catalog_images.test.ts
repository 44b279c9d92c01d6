import assert from "node:assert/strict";
import { test } from "node:test";
import { createCatalogImages } from "./catalog_images.ts";

/** A host that notes what it is asked for. */
function catalog({ fails = false } = {}) {
  const calls: (readonly string[])[] = [];
  const host = { fails };
  const images = createCatalogImages(async (serials) => {
    calls.push(serials);
    if (host.fails) return { ok: false, items: [], message: "offline" };
    return { ok: true, items: serials.map((serial) => ({ serial })) };
  });
  return { calls, host, images };
}

test("items that are asked for together share a call, and each is asked for once", async () => {
  const { calls, images } = catalog();
  const both = [images.image("@Ua"), images.image("@Ub"), images.image("@Ua")];
  images.clear();
  both.push(images.image("@Ua"));
  const found = await Promise.all(both);
  assert.deepEqual(
    found.map((row) => row?.serial),
    ["@Ua", "@Ub", "@Ua", "@Ua"],
  );
  await images.image("@Ua");
  assert.deepEqual(calls, [["@Ua", "@Ub"]]);
});

test("a failed call is no answer: the next question is asked again", async () => {
  const { calls, host, images } = catalog({ fails: true });
  assert.equal(await images.image("@Ua"), undefined);
  host.fails = false;
  assert.deepEqual(await images.image("@Ua"), { serial: "@Ua" });
  assert.equal(calls.length, 2);
});

test("calls stay as long as the host takes them, and the oldest answers are forgotten", async () => {
  const { calls, images } = catalog();
  await Promise.all(Array.from({ length: 4001 }, (_, at) => images.image(`@U${at}`)));
  assert.deepEqual(
    calls.map(({ length }) => length),
    [1000, 1000, 1000, 1000, 1],
  );
  await images.image("@U1");
  assert.equal(calls.length, 5);
  await images.image("@U0");
  assert.deepEqual(calls[5], ["@U0"]);
});
