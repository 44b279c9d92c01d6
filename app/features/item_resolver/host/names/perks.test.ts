import assert from "node:assert/strict";
import { test } from "node:test";
import { dump, rows, shown, to } from "../../../../../build/item_data/notation.ts";
import { buildPerkIndexFromUiAndInv, collectPerks } from "./perks.ts";

const text = (group: string, words: string) => ({
  displaygroup: to("ui_stat_group", group),
  statvalue: { formattext: shown(words) },
});

const part = (...stats: string[]) => ({
  aspects: [{ structtype: "UIStatAspect", uistatstoinclude: stats.map((stat) => to("ui_stat", stat)) }],
});

const perks = buildPerkIndexFromUiAndInv(
  [
    dump({
      ui_stat: rows({
        red_a: text("RedText", "Pruned once."),
        red_b: text("RedText", "Glitters."),
        red_c: text("RedText", "Every {n} hops."),
        desc: text("Secondary", "Thorns — for {n} seconds"),
        head: text("PrimaryText", "Never"),
        kind: text("TypeLine", "Shotgun"),
      }),
    }),
  ],
  [
    dump({
      inv: [
        {
          VLA_SM: {},
          __dep_entries: [
            {
              barrel: part("RED_A", "desc", "kind", "head"),
              part_shiny_a: part("red_b"),
              hopscotch: part("red_a"),
            },
          ],
        },
        { JAK_PS: {}, __dep_entries: [{ grip: part("red_b", "red_c") }] },
      ],
    }),
  ],
);

test("red text comes from shiny parts and from those that name the item", () => {
  const parts = ["barrel", "part_shiny_a", "hopscotch", "grip"].map((key) => ({
    name: key,
    key,
    root: "vla_sm",
  }));
  const [barrel] = parts;
  assert.ok(barrel);
  const rules = new Map([["vla_sm::barrel", { np_names: ["Thornwick"], rarity: "", add: [] }]]);
  const linesOf = (unique_name: string, hit?: { name: string; part: typeof barrel }) =>
    collectPerks(parts, perks, rules, { unique_name, hit }).perk_lines;
  assert.deepEqual(linesOf("Other", { name: "Other", part: barrel }), [
    "Glitters.",
    "Pruned once.",
    "Thorns",
  ]);
  assert.deepEqual(linesOf("thornwick"), ["Glitters.", "Pruned once.", "Thorns"]);
  assert.deepEqual(linesOf("Other"), ["Glitters.", "Thorns"]);
  // Without any name, what is known to be unique speaks for the item.
  assert.deepEqual(linesOf(""), ["Glitters.", "Pruned once.", "Thorns"]);
  assert.equal(perks.get("vla_sm::barrel")?.item_type, "Shotgun");
});
