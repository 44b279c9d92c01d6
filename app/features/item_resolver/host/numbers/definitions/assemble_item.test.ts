/*
 * Runs assembleItemDefinitions on one small set of made-up game data and compares the whole
 * outcome: sources, aspects, card rows, stats and errors. The first test follows an item whose
 * definitions are all found, the second one items with gaps and cycles. The data goes through
 * statDataOf first, so the loading of the records is exercised as well.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { statDataOf } from "../stat_data_of.ts";
import { assembleItemDefinitions } from "./assemble_item.ts";

const template = (table: Record<string, string>) => ({ modifiervalue: { datatablevalue: table } });

/**
 * The names are chosen to collide or fail: "grip" exists under both "gun" and "foreign", "lost"
 * builds on a part that isn't there, "knot" and "ring" build on themselves, and "left" and "right"
 * on each other.
 */
const data = statDataOf({
  inv: [
    { base: { stats: "inv_stat'gun'", aspects: [{ structtype: "Base" }] } },
    {
      gun: { basetype: "inv'base'", uistats: ["ui_stat'a'"] },
      __dep_entries: [
        {
          grip: {
            aspects: [
              { parent: "inv_aspect'scaled'", attributeeffecttemplate: template({ rowname: "two" }) },
            ],
          },
        },
        {
          comp: { rarity: "rarity'rare'", size: { width: 1, height: 1 }, aspects: [{ structtype: "Comp" }] },
        },
        { named: { basecomposition: "inv'gun.comp'", size: { height: 2 } } },
        { lost: { basecomposition: "inv'gun.nowhere'" } },
        { knot: { basecomposition: "inv'gun.knot'" } },
        {
          odd: {
            aspects: [
              { parent: "inv_aspect'left'" },
              { parent: "inv_aspect'gone'" },
              7,
              { structtype: "Odd" },
            ],
          },
        },
      ],
    },
    {
      foreign: { basetype: "inv'other'" },
      __dep_entries: [{ grip: { aspects: [{ structtype: "Foreign" }] } }],
    },
    { ring: { basetype: "inv'RING'" } },
  ],
  inv_aspect: [
    {
      scaled: {
        battributeeffecttemplateset: "True",
        attributeeffecttemplate: template({ datatable: "sizes", rowname: "one" }),
        attributeeffects: [{ modifiervalue: { datatablevalue: { columnname: "width" } } }],
      },
      left: { parent: "inv_aspect'right'" },
      right: { parent: "inv_aspect'left'" },
    },
  ],
  inv_stat: [
    { all: { attributes: { attribute: [{ Damage: { stat: "Damage", definition: "d" } }] } } },
    { gun: { parent: "inv_stat'all'", attributes: { attribute: [{ damage: { basemultiplier: 2 } }] } } },
  ],
});

/**
 * Roots are matched to parts by position; a missing or empty one means the item's own set.
 */
const assemble = (set: string, parts: string[] = [], roots: string[] = []) =>
  assembleItemDefinitions(data, { set, part_keys: parts, part_roots: roots });

test("an item has what its kind, its parts and their bases bring along", () => {
  const { sources, aspects, uiStats, stats, errors } = assemble(
    "Gun",
    ["Named", "grip", "grip"],
    ["", "gun", "FOREIGN"],
  );
  // The base type of "foreign" doesn't exist, yet nothing is reported: a part's root is used to
  // find the part, and its own ancestors are not followed.
  assert.deepEqual(errors, []);
  // Ancestors come first and parts follow in the order given. The same part name appears twice
  // because its roots differ.
  assert.deepEqual(
    sources.map(({ id }) => id),
    ["base", "gun", "gun.named", "gun.grip", "foreign.grip"],
  );
  // Records merge field by field: the width comes from "comp", while the height of 2 replaces its
  // 1.
  assert.deepEqual(sources[2]?.definition.size, { width: 1, height: 2 });
  // "Comp" is listed under "gun.named", since a part takes over the aspects of its base
  // composition and has none of its own here.
  assert.deepEqual(
    aspects.map(({ source, definition }) => [source, definition.structtype]),
    [
      ["base", "Base"],
      ["gun.named", "Comp"],
      ["gun.grip", undefined],
      ["foreign.grip", "Foreign"],
    ],
  );
  // The row is the part's own, the table and the column are those of what it inherits.
  assert.deepEqual(aspects[2]?.definition.attributeeffects, [
    { modifiervalue: { datatablevalue: { columnname: "width", datatable: "sizes", rowname: "two" } } },
  ]);
  assert.deepEqual(uiStats, ["ui_stat'a'"]);
  // "Damage" and "damage" fall together under one key, to which the inheriting stat record adds
  // its multiplier. The stats reference itself comes from "base", as "gun" has none.
  assert.deepEqual([...(stats ?? [])], [["damage", { stat: "Damage", definition: "d", basemultiplier: 2 }]]);
});

test("what an item lacks is told, and the rest of it stays", () => {
  const { aspects, errors } = assemble("gun", ["lost", "knot", "nothing", "odd"]);
  // The errors of collecting the sources come before those of the aspects, which is why "odd" is
  // last although its aspects fail one by one.
  assert.deepEqual(errors, [
    "Missing base composition: gun.nowhere",
    "Composition inheritance cycle: gun.knot -> gun.knot",
    "Missing part definition: gun.nothing (serial position 2)",
    "gun.odd: Aspect inheritance cycle: left -> right -> left",
    "gun.odd: Missing inherited aspect: gone",
    "gun.odd: Missing aspect definition",
  ]);
  // The aspect behind three failing ones is still there, as each is resolved in its own try block.
  assert.equal(aspects.at(-1)?.definition.structtype, "Odd");
  // The cycle keeps "ring" itself as a source, but that has no stats reference, so a second error
  // follows.
  assert.deepEqual(assemble("ring").errors, [
    "Item inheritance cycle: ring -> ring",
    "Missing item stat configuration",
  ]);
  assert.deepEqual(assemble("").errors, ["Missing item definition: ", "Missing item stat configuration"]);
});
