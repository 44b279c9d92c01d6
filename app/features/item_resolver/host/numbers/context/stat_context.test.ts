/*
 * Checks how a stat context combines behaviours, effects and stat points, on a tiny made-up data
 * set instead of the real dumps. The helpers at the top write aspects, stats and rarities in the
 * shape of the dumps; gunWith turns them into stat data and a context, and its read works out one
 * attribute. The attributes speed and sway start at 10, so the expected numbers can be worked out
 * by hand.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { resolveAttribute } from "../evaluation/resolve_attribute.ts";
import { statDataOf } from "../stat_data_of.ts";
import { buildStatContext } from "./stat_context.ts";

type Aspect = Record<string, unknown>;

/**
 * The nested shot.damage is what the damage attribute's path "Shot.Damage" leads to once it is in
 * lower case.
 */
const fire = (damage: unknown, more: Aspect = {}, behaviorclass = "FireBehavior"): Aspect => ({
  behavior: { behaviorclass: `Class'/Script/Oak.${behaviorclass}'`, shot: { damage } },
  ...more,
});
const first = { selectionpriority: "First" };
const effect = (attributetomodify: string, modifiertype: string, modifiervalue: unknown) => ({
  attributetomodify: `attribute'${attributetomodify}'`,
  modifiertype,
  modifiervalue,
});
/**
 * Without a mask the points belong to the whole gun; 1 and 2 are the bits of the first and the
 * second way to fire.
 */
const points = (stattagname: string, modifiervalue: unknown, usemodebitmask?: number): Aspect => ({
  statmodifiers: [{ stattagname, modifiervalue }],
  usemodebitmask,
});
/**
 * With a scalar of 0.01, ten points change an attribute by 10% at a rarity scale of 1.
 */
const stat = (name: string, more: Aspect = {}) => ({
  stat: name,
  definition: `attribute'${name}'`,
  stattoattributemodifierscalar: 0.01,
  ...more,
});

/**
 * The row decides the scale: "rare" gives 1 and "epic" 2. In gunWith "scarce" shares the row of
 * "rare", and "odd" has none.
 */
const rarity = (rowname: string) => ({
  raritybalancetablerowhandle: { datatable: "ranks", rowname },
  statmultipliercolumnname: "scale",
});

/** A gun whose only part has these aspects. */
function gunWith(aspects: Aspect[], rarities = ["rare"]) {
  // Each rarity is a part of its own, so two of them make an item whose parts may disagree.
  const parts = rarities.map((name) => ({ [name]: { rarity: `rarity'${name}'` } }));
  const data = statDataOf(
    {
      inv: [{ gun: { stats: "inv_stat'gun'" }, __dep_entries: [{ part: { aspects } }, ...parts] }],
      inv_stat: [
        {
          gun: {
            attributes: {
              attribute: [{ speed: stat("speed"), sway: stat("sway", { bzeroisbetter: "True" }) }],
            },
          },
        },
      ],
      rarity: [{ rare: rarity("rare"), scarce: rarity("rare"), epic: rarity("epic"), odd: {} }],
      gbx_ue_data_table: [
        {
          ranks: {
            data: [
              { row_name: "rare", row_value: { scale: 1 } },
              { row_name: "epic", row_value: { scale: 2 } },
            ],
          },
        },
      ],
      attribute: [
        {
          damage: {
            value: { structtype: "PropertyValueResolver", property: { propertypath: "Shot.Damage" } },
            context: { behaviortypetofurtherresolveto: "Class'/Script/Oak.FireBehavior'" },
          },
          speed: { value: { constant: 10 } },
          sway: { value: { constant: 10 } },
        },
      ],
    },
    {
      native_behavior_rules: {
        enums: { EInventoryAspectSelectionPriority: { 0: "Default", 1: "Second", 2: "First" } },
        behaviorParents: { BurstBehavior: "FireBehavior" },
      },
    },
  );
  const item = { set: "gun", part_keys: ["part", ...rarities], part_roots: [], element: "", level: 50 };
  const context = buildStatContext(data, item);
  return { context, read: (attribute: string) => resolveAttribute(attribute, context) };
}

test("a gun fires as the behaviour that goes first says", () => {
  // On a tie the earlier aspect wins. BurstBehavior counts as its parent FireBehavior, while
  // WalkBehavior has no such parent and is passed over, as are a removed behaviour, one of the
  // second way to fire and one without the property. A null does count as a value: it hides the 1
  // behind it and leaves the damage unresolved.
  const cases: [aspects: Aspect[], damage: number | null][] = [
    [[fire(1), fire(2)], 1],
    [[fire(1), fire(2, first)], 2],
    [[fire(1), fire(2, first, "BurstBehavior")], 2],
    [[fire(1), fire(2, first, "WalkBehavior")], 1],
    [[fire(1), fire(2, { ...first, bremovefromusemodes: "true" })], 1],
    [[fire(1), fire(2, { ...first, usemodebitmask: 2 })], 1],
    [[fire(1), { ...first, behavior: { behaviorclass: "FireBehavior" } }], 1],
    [[fire(1), fire(null, first)], null],
  ];
  for (const [aspects, damage] of cases) {
    const { context, read } = gunWith(aspects);
    assert.equal(read("damage"), damage, JSON.stringify(aspects));
    assert.equal(context.unresolved.has("damage"), damage === null);
  }
});

test("effects read the item as it is without them", () => {
  const { context, read } = gunWith([
    {
      attributeeffects: [
        effect("speed", "ScaleMultiply", 3),
        effect("sway", "PreAdd", { attribute: "speed" }),
      ],
    },
    {
      ...first,
      attributeeffects: [effect("damage", "Override", 2), effect("speed", "PreAdd", { attribute: "gone" })],
    },
    { selectionpriority: "Second", attributeeffects: [effect("damage", "Override", 1)] },
    {
      usemodeattributeeffects: [
        { attributeeffects: [effect("sway", "PreAdd", 1)] },
        { usemodebitmask: 3, attributeeffects: [effect("sway", "PreAdd", 1)] },
        { usemodebitmask: 0, attributeeffects: [effect("sway", "PreAdd", 100)] },
      ],
    },
  ]);
  // Speed is 10 * 3 = 30. Sway adds the speed as it was before that, 10, and 1 from each of the
  // two blocks that include the first way to fire: 10 + 10 + 1 + 1 = 22. Of the two overrides of
  // damage the one installed last wins, which is that of the lower priority.
  assert.deepEqual(["speed", "sway", "damage"].map(read), [30, 22, 1]);
  // The amount that reads "gone" is left out and marks speed, which still has its other change.
  assert.deepEqual([...context.unresolved], ["speed"]);
});

test("stat points count as much as the rarity says", () => {
  const speedWith = (aspects: Aspect[], rarities?: string[]) => {
    const { context, read } = gunWith(aspects, rarities);
    return [read("speed"), context.errors];
  };
  // Names of stats match in either case, so 4 + 6 = 10 points make 10 * 1.1 = 11.
  assert.deepEqual(speedWith([points("Speed", 4), points("speed", 6)]), [11, []]);
  assert.deepEqual(speedWith([points("speed", 10)], ["epic"]), [12, []]);
  assert.deepEqual(speedWith([points("speed", 10)], ["rare", "scarce"]), [11, []]);
  assert.deepEqual(speedWith([points("speed", 10), points("speed", 100, 2), points("None", 1)]), [11, []]);
  // Those of the first way to fire multiply with those of the whole gun.
  assert.deepEqual(speedWith([points("speed", 10), points("speed", 50, 1)]), [10 * 1.1 * 1.5, []]);
  // An amount that can't be worked out is reported with its part and stat, and adds nothing.
  assert.deepEqual(speedWith([points("speed", {})]), [10, ["Unresolved stat amount: gun.part:speed"]]);

  const conflict = "Missing or conflicting rarity stat scales";
  // Scales of 1 and 2 leave no single answer, so no point counts and speed stays at 10.
  assert.deepEqual(speedWith([points("speed", 10)], ["rare", "epic"]), [10, [conflict]]);
  assert.deepEqual(speedWith([points("speed", 10)], ["rare", "odd"]), [
    10,
    ["Missing rarity stat scale: odd", conflict],
  ]);
});

test("more points than a stat has room for make it perfect, not negative", () => {
  // For a stat that is better at zero, 25 points make the factor 1 - 0.25 = 0.75; 150 would make
  // it -0.5, which is held at 0.
  assert.equal(gunWith([points("sway", 25)]).read("sway"), 7.5);
  assert.equal(gunWith([points("sway", 150)]).read("sway"), 0);
});
