import assert from "node:assert/strict";
import { test } from "node:test";
import { atLevel, newItem, takeApart, textOfItem } from "./parts.ts";

test("only an item's parts are changed, whatever else its text holds", () => {
  const parts = ["{76}", "{2:3}", "{506:[1 1]}"];
  for (const [head, tail] of [
    ["24, 0, 1, 50| 2, 3379|| ", "|"],
    ["24, 0, 1, 50| 9, 1| 2, 3379|| ", '| "c", 6|'],
  ]) {
    const item = takeApart(`${head}${parts.join(" ")}${tail}`);
    assert.deepEqual(item, { head, parts, tail });
    assert.equal(item && textOfItem({ ...item, parts: ["{1}"] }), `${head}{1}${tail}`);
    assert.equal(item && atLevel(item, 7).head, head?.replace("50", "7"));
  }
  assert.equal(takeApart("24, 0, 1, 50| {1}| 2| {2}|"), undefined);
});

test("a new item begins with the best rarity, and with the parts that are made for it", () => {
  const part = (token: string, group: string, name: string) => ({ token, group, name, text: "" });
  const known = [
    part("{1}", "Rarity", "Common"),
    part("{2}", "Rarity", "Legendary Thornwick"),
    part("{3}", "Barrel", "01"),
    part("{4}", "Barrel", "Thornwick 02"),
    part("{5}", "Grip", "01"),
    part("{6}", "Grip", "02"),
    part("{506:1}", "Augment", "Plate"),
  ];
  assert.equal(textOfItem(newItem(13, 70, 7, known)), "13, 0, 1, 70| 2, 7|| {2} {4} {5}|");
});
