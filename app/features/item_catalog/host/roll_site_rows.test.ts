import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import { catalogRows } from "./roll_site_rows.ts";

const SITE = "https://rolls.test";

const variant = (serial: string, said: object = {}) => ({
  id: createHash("sha256").update(serial).digest("hex"),
  serial,
  ...said,
});

/** A catalog of one item, but for what else is given. */
function rowsOf(item: object, variants: object[] = [variant("@U1")], cards = 0) {
  const items = [{ id: "1", key: "one", name: "Hellebore", variants, ...item }];
  const counts = { items: 1, variants: variants.length, cards };
  return catalogRows({ apiVersion: 1, revision: "r", items, counts }, "", SITE).entries;
}

test("the site's sections say what an item is", () => {
  const cases: Record<string, [type: string, character: string]> = {
    "┃・ Amon's Class Mods": ["Classmod", "Amon"],
    "c4$h mods": ["Classmod", "c4$h"],
    "Assault Rifles": ["Assault Rifle", ""],
    "  Heavy Weapons": ["Heavy Weapon", ""],
    "Armor Shield": ["Shield", ""],
    "Pearl Weapons": ["Weapon", ""],
    "Vindictive Enhancements Set 2": ["Enhancement", ""],
    "Assault Rifles (Jakobs)": ["", ""],
  };
  for (const [category, expected] of Object.entries(cases)) {
    const [row] = rowsOf({ category });
    assert.deepEqual([row?.type, row?.character_class], expected, category);
  }
});

test("each variant is a code with a name of its own, and with its card where that is safe", () => {
  const card = { url: "https://pictures.test/a b.png" };
  const variants = [
    variant("@U1", { label: "Hellebore", card }),
    variant("@U2", {
      label: "Fire",
      elements: ["Fire", "Cryo"],
      card: { url: "http://pictures.test/1.png" },
    }),
  ];
  const rows = rowsOf({}, variants, 2);
  assert.deepEqual(
    rows.map(({ name, tags, image_url }) => ({ name, tags, image_url })),
    [
      { name: "Hellebore", tags: ["Hellebore"], image_url: "https://pictures.test/a%20b.png" },
      { name: "Hellebore — Fire", tags: ["Fire", "Fire", "Cryo"], image_url: "" },
    ],
  );
});

test("a catalog with anything wrong in it is refused whole", () => {
  const good = variant("@U1");
  const cases: [() => unknown, string][] = [
    [() => catalogRows({}, "", SITE), "Invalid Vazarided catalog snapshot."],
    [() => rowsOf({ key: "" }), "Invalid Vazarided item in snapshot."],
    [() => rowsOf({}, [good, { ...good, id: good.id.toUpperCase() }]), "mismatched variant ID."],
    [() => rowsOf({}, [variant("@U1 ")]), "Vazarided variant has an invalid serial"],
    [() => rowsOf({}, [good], 1), "Incomplete Vazarided catalog snapshot."],
    [() => rowsOf({}, [{ ...good, card: { url: "here" } }], 1), "Invalid URL"],
  ];
  for (const [read, message] of cases) assert.throws(read, new RegExp(message));
});
