/*
 * Checks resolveAttribute against a table of definitions and expected values, then its handling of
 * circular attributes and of modifiers. Small builders make the definitions, and contextWith puts
 * the one under test beside the shared ones as "wanted". Null is the expected answer wherever a
 * value can't be known.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { loadDatatables } from "../data/data_tables.ts";
import type { Definition } from "../data/dumps.ts";
import { addModifier } from "./modifiers.ts";
import { type EvaluationContext, resolveAttribute } from "./resolve_attribute.ts";

const to = (name: string) => `attribute'${name}'`;

/**
 * A plain case is 2 * 10^2 = 200. An unknown offset is left out, so that 200 * 3 still gives 600,
 * but an unknown power makes the whole value null, as does the root of a negative level.
 */
const formula = (values: Definition) => ({ structtype: "BalanceFormulaValueResolver", ...values });
const expression = (text: unknown) => ({ structtype: "GbxExpressionValueResolver", expression: text });
/**
 * One name begins with the other, so replacing "Big" inside "Bigger" would break the formula. With
 * 3 and 4 the result is 3 + 4*2 = 11.
 */
const variable = (value: unknown) =>
  expression({
    formula: "Big + Bigger*2",
    variables: {
      variablevalues: {
        pairs: [
          { key: "Big", value: { value: { type: "Attribute", value: to("three") } } },
          { key: "Bigger", value },
        ],
      },
    },
  });
/**
 * The first condition that holds decides, even if its value turns out unknown: the answer is then
 * null and not the default. With no conditions and no default the value is 0.
 */
const conditional = (conditionalvalues: unknown, defaultvalue?: unknown) => ({
  structtype: "GbxConditionalAttributeValueResolver",
  conditionalvalues,
  defaultvalue,
});
/**
 * No comparison is given, so the attribute's own value decides: 3 holds, while 0 and an unknown
 * value don't.
 */
const when = (attribute: string, value: unknown) => ({
  condition: { externalattribute: to(attribute) },
  value,
});
/**
 * Wrapper and capitals are there on purpose; the table in contextWith is keyed as plain "sizes".
 */
const cell = (rowname: string, columnname: string) => ({
  datatable: "gbx_ue_data_table'Sizes'",
  rowname,
  columnname,
});

/**
 * "tiny" is written as 1e-7 when put into a formula, and "minus_two" gives "3--2" without spaces;
 * both make the expression unknown. "gap" is the attribute that has no value to find.
 */
const DEFINITIONS: Record<string, unknown> = {
  three: { constant: 3 },
  minus_two: { constant: "-2 m" },
  tiny: { constant: 0.0000001 },
  zero: { constant: 0 },
  gap: { structtype: "PropertyValueResolver" },
  own_circle: expression("attr(own_circle) + 1"),
  circle_a: expression("attr(circle_b) + 1"),
  circle_b: conditional([when("circle_a", 1)], 2),
};

/**
 * Each entry is resolved in a context of its own, so their order doesn't matter.
 */
const CASES: readonly [definition: unknown, value: number | null][] = [
  [{ constant: "2.5", postscale: 4 }, 10],
  [{ attribute: to("THREE"), postscale: 2 }, 6],
  [{ constant: 5, datatablevalue: { datatable: "none" } }, 5],
  [{ datatablevalue: cell("Small", "Width"), postscale: 2 }, 3],
  // Never the constant that stands beside a table.
  [{ constant: 5, datatablevalue: cell("missing", "width") }, null],
  [{ structtype: "GbxConstantAttributeValueResolver", attributeinit: 7 }, 7],
  [{ structtype: "GbxConstantAttributeValueResolver", constant: 8 }, 8],
  [formula({ multiplier: 2, level: 10, power: 2 }), 200],
  [formula({ multiplier: 2, level: 10, power: 2, scalar: 3, offset: { attribute: to("gap") } }), 600],
  [formula({ multiplier: 2, level: 10, power: { attribute: to("gap") } }), null],
  [formula({ multiplier: 2, level: -10, power: 0.5 }), null],
  [expression("attr(three) * 2"), 6],
  [expression("attr(gap) * 2"), null],
  [expression("attr(tiny) * 2"), null],
  [expression("attr(three)-attr(minus_two)"), null],
  [expression("attr(three) - attr(minus_two)"), 5],
  [variable(4), 11],
  [variable({ attribute: to("gap") }), null],
  [conditional([when("zero", 1), when("three", 2)], 9), 2],
  [conditional([when("three", { attribute: to("gap") })], 9), null],
  [conditional([when("gap", 1)], 9), 9],
  [conditional([]), 0],
  [
    conditional([
      { condition: { type: "ValueResolver", inlinestruct: { expression: "attr(three) > 2" } }, value: 1 },
    ]),
    1,
  ],
  [{ structtype: "BalanceStateValueResolver", valuetoresolve: "ExperienceLevel" }, 50],
  [{ structtype: "OakStatusEffectApplicationDefaultsValueResolver", index: 0, property: "Chance" }, 0.25],
  [{ structtype: "OakStatusEffectApplicationDefaultsValueResolver", index: 1, property: "Chance" }, null],
  [expression("attr(own_circle)"), null],
  [null, null],
  [[], null],
  [{ constant: { constant: 1 } }, null],
];

/**
 * Cache and resolving set are new on each call, so nothing worked out for one case reaches
 * another. The status defaults hold a single row, which is why index 1 is expected to give null.
 */
const contextWith = (wanted?: unknown): EvaluationContext => ({
  data: {
    attributes: new Map(Object.entries({ ...DEFINITIONS, wanted }).map(([key, value]) => [key, { value }])),
    tables: loadDatatables(
      new Map([["sizes", { data: [{ row_name: "small", row_value: { width: "1.5" } }] }]]),
      null,
    ),
    statusDefaults: { data: [{ row_name: "Fire", row_value: { chance: { value: 0.25 } } }] },
  },
  element: "fire",
  injected: new Map([["weapon_level", 50]]),
  propertyBases: new Map(),
  modifiers: new Map(),
  cache: new Map(),
  resolving: new Set(),
});

test("an attribute is worked out from its definition, or stays unknown", () => {
  for (const [definition, value] of CASES) {
    assert.equal(resolveAttribute("wanted", contextWith(definition)), value, JSON.stringify(definition));
  }
});

test("of attributes that build on each other, the first one asked for decides which lacks its value", () => {
  const fromA = contextWith();
  // While circle_a is being worked out it counts as unknown to circle_b, which takes its default
  // 2, and 2 + 1 = 3. Asked afterwards, circle_b stays at 2 although circle_a now has a value that
  // would meet its condition.
  assert.deepEqual([resolveAttribute("circle_a", fromA), resolveAttribute("circle_b", fromA)], [3, 2]);
  const fromB = contextWith();
  // The other way round circle_a lacks circle_b and becomes null. It stays null even when asked
  // for after circle_b has its 2, so a shared context keeps the first outcome.
  assert.deepEqual([resolveAttribute("circle_b", fromB), resolveAttribute("circle_a", fromB)], [2, null]);
});

test("modifiers change a value by their kinds, in whatever order they came", () => {
  const changed = (attribute: string, ...modifiers: [type: string, value: number][]) => {
    const context = contextWith();
    for (const [type, value] of modifiers) addModifier(context.modifiers, to(attribute), type, value);
    return resolveAttribute(attribute, context);
  };
  // Listed out of the order in which they apply. "Multiply" is no known kind, so its 100 must
  // leave no trace in the result of 19.
  const all: [string, number][] = [
    ["PostAdd", 4],
    ["ScaleSimple", 0.25],
    ["ScaleMultiply", 2],
    ["", 0.25],
    ["PreAdd", 2],
    ["Multiply", 100],
  ];
  assert.equal(changed("three", ...all), (3 + 2) * 2 * 1.5 + 4);
  // The override gives "gap" a start of 5, and the later NaN must not displace it.
  assert.equal(changed("gap", ["Override", 5], ["PostAdd", 2], ["Override", Number.NaN]), 7);
  // An addition alone can't make an unknown value known.
  assert.equal(changed("gap", ["PostAdd", 2]), null);
});
