/*
 * Checks how raw dumps are merged into lookup maps and how a table's cell is found in them. Both
 * tests mix upper and lower case in names and expect them to meet all the same. `attribute4` and
 * `inv6` stand for what a pack brings, the names without a number for the game's own data.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { getDatatableCell } from "./data/data_tables.ts";
import { statDataOf } from "./stat_data_of.ts";

const HASH = "0123456789abcdef0123456789ABCDEF";

// Attributes and items merge in opposite ways. The pack's `damage` wins, but its `Reload`, which
// does no more than point at `reload`, leaves the game's row. For `vla_sm` the first root that
// isn't null stays, the game's `grip` outlasts the pack's, and `stock` is added because it is new.
test("a pack's row replaces the game's own, its items and parts do not", () => {
  const { attributes, invRoots } = statDataOf({
    attribute: [{ Damage: { value: 1 }, reload: { value: 1 } }],
    attribute4: [{ damage: { value: 2 }, Reload: { attribute: "reload", __note: 1 }, __note: { value: 3 } }],
    inv: [
      { VLA_SM: null, __dep_entries: [{ Grip: { from: "game" }, depIndex: { from: "nowhere" } }] },
      { vla_sm: { from: "game", __dep_entries: [{ sight: { from: "game" } }] } },
    ],
    inv6: [
      { VLA_SM: { from: "pack" }, __dep_entries: [{ grip: { from: "pack" }, stock: { from: "pack" } }] },
    ],
  });
  assert.deepEqual(Object.fromEntries(attributes), { damage: { value: 2 }, reload: { value: 1 } });
  const { root, parts } = invRoots.get("vla_sm") ?? {};
  assert.deepEqual(root, { from: "game", __dep_entries: [{ sight: { from: "game" } }] });
  assert.deepEqual(Object.fromEntries(parts ?? []), {
    grip: { from: "game" },
    sight: { from: "game" },
    stock: { from: "pack" },
  });
});

test("a table's cell is found as the game's engine names it", () => {
  const { tables } = statDataOf(
    {
      gbx_ue_data_table: [
        {
          Guns: {
            row_struct: "GunRow",
            data: [
              { row_name: "Fast", row_value: { firerate_value: "5 /s", note: "none", more: { value: 1 } } },
              { row_name: "Usual", row_value: {} },
              { row_value: { firerate_value: 9 } },
            ],
          },
        },
      ],
    },
    {
      native_table_row_defaults: {
        definitions: {
          gunrow: {
            properties: [{ Name: `Spread_3_${HASH}`, Type: "FloatProperty" }],
            defaults: { [`Spread_3_${HASH}`]: 0.1 },
          },
        },
      },
    },
  );
  const cellOf = (rowname: string, columnname: string, datatable = "gbx_ue_data_table'guns'") =>
    getDatatableCell(tables, { datatable, rowname, columnname });
  // The number and hash behind the column's name don't count, and "5 /s" reads as 5.
  assert.equal(cellOf("fast", `FireRate_Value_36_${HASH}`), 5);
  assert.equal(cellOf("FAST", "FireRate"), 5);
  // `fast` has no spread, so the default of `GunRow` steps in, rounded to a 32-bit float.
  assert.equal(cellOf("fast", "spread"), Math.fround(0.1));
  assert.equal(cellOf("usual", "None"), Math.fround(0.1));
  // Without a column name, `fast` gives null while the empty row `usual` gives its one default.
  // Text, records and the name of a built-in property give null as well.
  for (const column of ["None", "", "note", "more", "constructor"])
    assert.equal(cellOf("fast", column), null);
  assert.equal(cellOf("slow", "firerate"), null);
  assert.equal(cellOf("fast", "firerate", "none"), null);
});
