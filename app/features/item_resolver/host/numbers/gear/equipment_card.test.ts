/*
 * Builds whole cards from one small set of game data and compares rows, price and notes. The item
 * names its rows, and the parts change them: `plate` adds, `veil` excludes, and the `leg` parts
 * bring passive skills. The same item serves under several types, and only as a `Repkit` is its
 * healing added up. Its row `unheard` has no definition, which is why the note on it turns up in
 * more than one test.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { emptyCard } from "../../../shared/card_record.ts";
import { statDataOf } from "../stat_data_of.ts";
import { buildEquipmentCard } from "./equipment_card.ts";
import { iconUrl } from "./icon_url.ts";

const ICON = "Texture2D'/Game/DLC/Tuba/uiresources/art/ico_a.ico_a'";

const text = (formattext: string) => ({ structtype: "StringDisplayValue", formattext });
/**
 * A row without a priority counts as 0 and so goes before `Late` with its 7.
 */
const row = (displaygroup: string, value: string, sortingpriority?: unknown) => ({
  displaygroup: `ui_stat_group'${displaygroup}'`,
  statvalue: text(value),
  sortingpriority,
});
const passive = (nodename: string, points: unknown) => ({
  structtype: "ClassModPassivesAspect",
  passives: [{ progressgraph: "progress_graph'Vows'", nodename }],
  points,
});

/**
 * `Twice` and `twice`, `Vows` and `vows` must meet, whatever the case in which a reference is
 * written.
 */
const data = statDataOf({
  inv: [
    {
      gear: {
        monetaryvalue: { attribute: "attribute'price'" },
        uistats: ["ui_stat'type'", "ui_stat'late'", "ui_stat'twice'", "ui_stat'hidden'", "ui_stat'unheard'"],
      },
      __dep_entries: [
        {
          plate: {
            uistats: ["ui_stat'Twice'"],
            monetaryvaluemodifier: { attribute: "attribute'double'" },
            aspects: [{ uistatstoinclude: ["ui_stat'hidden'", "ui_stat'constructor'"] }],
          },
        },
        { veil: { aspects: [{ uistatstoexclude: ["ui_stat'hidden'"], usemodebitmask: 2 }] } },
        {
          leg_1: { aspects: [passive("ember", 1)] },
          leg_2: { aspects: [passive("ember", "2"), passive("frost", 1)] },
        },
        { leg_3: { aspects: [passive("frost", "many")] } },
      ],
    },
  ],
  ui_stat: [
    {
      type: { ...row("TypeLine", "Plate"), staticon: ICON },
      late: row("Headline", "Late", "7"),
      twice: row("Headline", "Twice"),
      hidden: row("Headline", "Hidden"),
      constructor: row("constructor", "Kept"),
    },
  ],
  attribute: [
    {
      price: { value: { constant: 1234.5 } },
      double: { value: { constant: 2 } },
      repair_kit_health_instant_value: { value: { constant: 100 } },
    },
  ],
  progress_graph: [
    { vows: { parent: "progress_graph'old_vows'", nodes: { pairs: [{ key: "frost", value: {} }] } } },
    { old_vows: { nodes: { pairs: [{ key: "frost", value: { alias: "Frost Vow" } }] } } },
  ],
  skilltrees_data: [
    {
      siren: {
        vaulthuntername: "Siren",
        trunk: [
          { progressgraph: "progress_graph'vows'", tiers: [{ nodes: [{ name: "ember", icon: ICON }] }] },
        ],
      },
    },
  ],
});

const cardOf = (item_type: string, ...part_keys: string[]) =>
  buildEquipmentCard({ ...emptyCard(), item_type, set: "Gear", part_keys, level: 50 }, data);

// `plate` is fitted twice: its rows still show once, but its modifier counts each time, so the
// price is 1234.5 × 2 × 2 = 4938. `hidden` is named by the item and by `plate`, yet one exclusion
// from `veil` takes it out. A group called `constructor` must come back as rows, not as an
// object's built-in property.
test("gear shows the rows that it and its parts name, once, unless one part hides them", () => {
  const { groups, type_label, thumbnail, missing, price } = cardOf("Shield", "plate", "plate", "veil");
  const shownIn = (group: string) => groups[group]?.map(({ value }) => value);
  assert.deepEqual(shownIn("headline"), ["Twice", "Late"]);
  assert.deepEqual(shownIn("constructor"), ["Kept"]);
  assert.deepEqual([type_label, thumbnail], ["Plate", "tuba://uiresources/art/ico_a.png"]);
  assert.deepEqual(missing, ["ui_stat:unheard"]);
  assert.equal(price, 4938);
});

// Ember gets 1 and "2", so 3. Frost keeps its 1, as `many` is noted and adds nothing; its name
// comes from the parent graph, because `vows` lists it without an alias. No skill tree lists
// frost, so it has no hunter or picture.
test("a class mod adds up the points of each skill", () => {
  const { groups, missing } = cardOf("Classmod", "leg_1", "leg_2", "leg_3");
  const rows = groups.primary?.map(({ ident, name, value, hunter, image }) => [
    ident,
    name,
    value,
    hunter,
    image,
  ]);
  assert.deepEqual(rows, [
    ["vows:ember", "ember", "+3", "Siren", "tuba://uiresources/art/ico_a.png"],
    ["vows:frost", "Frost Vow", "+1", "", ""],
  ]);
  assert.deepEqual(missing, ["ui_stat:unheard", "passive_icon:vows:frost", "passive_points:vows:frost"]);
});

// The data has the instant 100 but not the healing over time. The total is then null, and the dash
// replaces `Twice`, the first headline row.
test("a repair kit heals nothing known when a part of its healing is missing", () => {
  const { groups, values, missing } = cardOf("Repkit");
  assert.equal(groups.headline?.[0]?.value, "—");
  assert.equal(values.calc_ui_repair_kit_health_total, null);
  assert.ok(missing.includes("repair_kit_health_over_time_value"));
});

// Without a `DLC` folder the scheme is `coui`; a path outside `uiresources` and null both give an
// empty address.
test("pictures of the game have addresses that the card knows", () => {
  assert.equal(
    iconUrl("Texture2D'/Game/uiresources/_shared/ico_a.ico_a'"),
    "coui://uiresources/_shared/ico_a.png",
  );
  assert.equal(iconUrl("Texture2D'/Game/maps/ico_a.ico_a'"), "");
  assert.equal(iconUrl(null), "");
});
