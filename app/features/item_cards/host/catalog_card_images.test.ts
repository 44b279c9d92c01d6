/*
 * Checks how item codes find their catalog pictures: by the very code, by likeness through
 * identity keys, and when loading or identifying fails. The helper builds a lookup over pictures
 * in memory, takes the third character of a code as its key, and records each batch that it is
 * asked to identify. So the tests see both which picture came and how often the tools were needed.
 * The last test goes through the handler that the page calls.
 */
import assert from "node:assert/strict";
import { resolve } from "node:path";
import { after, test } from "node:test";
import { createPythonTools } from "../../../host/python/python_tools.ts";
import type { PublishedImage, PublishedImages } from "../shared/card_pictures.ts";
import { createCatalogCardImages } from "./catalog_card_images.ts";
import { catalogCardImages, catalogImageHandlers } from "./catalog_image_operations.ts";

/** By code, what the catalogs have drawn or players sent in. */
type Files = Record<string, string>;

const imagesOf = (source: PublishedImage["source"], files: Files) =>
  new Map(
    Object.entries(files).map(([serial, image]) => [
      serial,
      { state: "ready" as const, source, image, itemCard: { name: image } },
    ]),
  );

const published = (screenshots: Files, drawn: Files = {}): PublishedImages => ({
  screenshots: imagesOf("qeb", screenshots),
  drawn: imagesOf("Vazarided", drawn),
});

/** Codes look alike when they begin alike: "@Ua1" and "@Ua2". */
function catalog(screenshots: Files, drawn?: Files) {
  const asked: string[][] = [];
  // Read at each call, so a test can break a source and mend it again while the same lookup lives
  // on.
  const trouble = { load: false, identify: false };
  const images = createCatalogCardImages({
    async load() {
      if (trouble.load) throw new Error("The catalogs can't be read.");
      return published(screenshots, drawn);
    },
    async identify(serials) {
      asked.push([...serials]);
      // A failure is a reply that is no list, not an exception. A null key marks an item that
      // looks like no other.
      return trouble.identify
        ? { ok: false }
        : serials.map((serial) => (serial[2] === "?" ? null : serial[2]));
    },
  });
  const find = async (...serials: unknown[]) =>
    (await images.lookup(serials)).map(({ serial, image }) => [serial, image]);
  return { images, asked, trouble, find };
}

test("an item has the picture of its own code, the catalog's drawing before a screenshot", async () => {
  const { find, asked, images } = catalog({ "@Ua1": "a.png", "@Ub1": "b.png" }, { "@Ub1": "card.png" });
  assert.deepEqual(await find("@Ub1", "@Ua1", 7, "@Ua1", "Ua1", `@U${"x".repeat(8191)}`), [
    ["@Ub1", "card.png"],
    ["@Ua1", "a.png"],
  ]);
  assert.deepEqual(asked, []);
  assert.deepEqual(await images.lookup(["@Ub1"]), [
    {
      serial: "@Ub1",
      state: "ready",
      source: "Vazarided",
      image: "card.png",
      itemCard: { name: "card.png" },
    },
  ]);
});

test("an item without one has the first screenshot of an item that looks the same", async () => {
  const { find, asked, images } = catalog(
    { "@Ua1": "first.png", "@Ua2": "second.png", "@U?1": "unlike.png" },
    { "@Ub1": "card.png" },
  );
  const found = [
    ["@Ua3", "first.png"],
    ["@Ub2", undefined],
    ["@U?2", undefined],
  ];
  const codes = found.map(([code]) => code);
  // Two lookups at once must share a single identification of the catalog's three codes.
  assert.deepEqual(await Promise.all([find(...codes), find("@Ua4")]), [found, [["@Ua4", "first.png"]]]);
  assert.deepEqual(await find(...codes), found);
  // What has a key is not asked for again, until the catalogs change.
  assert.deepEqual(asked, [["@Ua1", "@Ua2", "@U?1"], codes, ["@Ua4"]]);
  images.reset();
  await find("@Ua3");
  assert.equal(asked.length, 5);
});

test("what failed is tried again, and pictures of the very item need no tools", async () => {
  const { find, trouble } = catalog({ "@Ua1": "first.png" });
  trouble.load = true;
  await assert.rejects(find("@Ua1"), /can't be read/);
  Object.assign(trouble, { load: false, identify: true });
  assert.deepEqual(await find("@Ua1", "@Ua2"), [
    ["@Ua1", "first.png"],
    ["@Ua2", undefined],
  ]);
  // The index is not reset here, so the likenesses that failed before must be built anew by the
  // next lookup.
  trouble.identify = false;
  assert.deepEqual(await find("@Ua2"), [["@Ua2", "first.png"]]);
});

test("the page asks for the pictures of so many codes at once", async () => {
  const toolFolder = resolve("app/python");
  const tools = createPythonTools({ toolFolder, packaged: false, resources: toolFolder });
  after(tools.stop);
  const code = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
  let found = Promise.resolve(published({}));
  const images = catalogCardImages(() => found, tools);
  const { itemCardImages } = catalogImageHandlers(images);
  const page = { sender: { id: 1 } };
  // With no screenshots there is nothing to compare with, so Python is not asked and the row has
  // the code alone.
  assert.deepEqual(await itemCardImages(page, [code]), { ok: true, items: [{ serial: code }] });

  found = Promise.resolve(published({ [code]: "a.png" }));
  // The loader reads the variable when it is called, but the lookup keeps what it has loaded until
  // a reset.
  images.reset();
  assert.equal((await itemCardImages(page, [code])).items[0]?.source, "qeb");

  found = Promise.reject(new Error("broken"));
  images.reset();
  assert.equal((await itemCardImages(page, [code])).ok, false);
  // The string has a length but is no list; the list is one code above the limit of 1000.
  for (const batch of ["@U", new Array(1001).fill(code)]) {
    const reply = await itemCardImages(page, batch as string[]);
    assert.deepEqual(reply, { ok: false, items: [], message: "Invalid image lookup batch" });
  }
});
