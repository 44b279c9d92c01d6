/*
 * Checks the texts and conditions of display records against a handful of constants. An attribute
 * is named after its value, so a case picks its number by writing `at 0.8`. Each case runs on
 * fresh readings, so `missing` holds just what that one call noted; the tests on dashes and
 * conditions compare it whole.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { buildStatContext } from "../context/stat_context.ts";
import { statDataOf } from "../stat_data_of.ts";
import { displayConditionHolds, displayText } from "./display_value.ts";
import type { Readings } from "./readings.ts";

const KEY = "0123456789abcdef0123456789ABCDEF";
/**
 * The expected texts hold the last part alone, so `localized` has to take off the two before it.
 */
const shown = (text: string) => `NS, ${KEY}, ${text}`;

const number = (attributedef: unknown, format = {}) => ({
  structtype: "NumericDisplayValue",
  attributedef,
  ...format,
});
const text = (formattext: string, pairs: unknown = []) => ({
  structtype: "StringDisplayValue",
  formattext: shown(formattext),
  argsmap: { pairs },
});

/**
 * A case can use just the numbers in this list: another name resolves to null and reads as a dash.
 */
const values = [0.1234, 0.8, 1.25, -0.5, 12345.678, 345.678, 50, -0.01, 1.005];
const data = statDataOf({
  attribute: [Object.fromEntries(values.map((value) => [`at ${value}`, { value: { constant: value } }]))],
});

const noted = (): Readings => ({
  context: buildStatContext(data, { set: "", part_keys: [], part_roots: [], element: "", level: 1 }),
  values: new Map(),
  missing: new Set(),
});

const percent = { bdisplayaspercentage: true };
/**
 * The plus flag stands as text and the percentage flag as a boolean, since `isOn` takes both.
 */
const signed = { ...percent, bdisplayplussign: "True", maximumfractionaldigits: 2 };
const bonus = { ...percent, bcalculatewithreductionmath: true };

test("numbers read as the game's card formats them", () => {
  const cases: [value: number, format: object, text: string][] = [
    [0.1234, signed, "+12.34%"],
    [0.1234, { ...signed, signstyle: "OppositeSign" }, "-12.34%"],
    [1.25, bonus, "25%"],
    [0.8, bonus, "-20%"],
    [-0.5, bonus, "-50%"],
    [0.8, { ...percent, bdisplayasoneminus: true, roundingmode: "RoundToInt" }, "20%"],
    [12345.678, {}, "12,345.7"],
    [12345.678, { maximumfractionaldigits: 9 }, "12,345.678"],
    [345.678, { maximumfractionaldigits: 0 }, "346"],
    [345.678, { maximumfractionaldigits: { toString: 1 } }, "345.7"],
    [345.678, { roundingmode: "FloorToInt" }, "345"],
    [1.005, { maximumfractionaldigits: 2 }, "1.01"],
    [-0.01, {}, "-0"],
    [50, { buseformattext: true, formattext: shown("Heals $VALUE$ HP") }, "Heals 50 HP"],
  ];
  for (const [value, format, expected] of cases) {
    const display = number(`attribute'at ${value}'`, format);
    assert.equal(displayText(display, noted()), expected, JSON.stringify([value, format]));
  }
});

// `Unused` has no place in the text, so its attribute is not read and leaves no note. `Seconds`
// has no argument and is noted with its braces.
test("what can't be shown leaves a dash, and is told", () => {
  const cases: [display: unknown, text: string, ...missing: string[]][] = [
    [null, ""],
    [number("attribute'Gone'"), "—", "gone"],
    [number("attribute'at 50'", { bshowstatmodifier: true }), "—", "modifier_display:at 50"],
    [{ structtype: "Picture" }, "—", "display:Picture"],
    [{}, "—", "display:unknown"],
    [
      text("{Amount} for {Seconds}s, {Amount}", [
        { key: "Amount", value: number("attribute'at 50'") },
        { key: "Unused", value: number("attribute'gone'") },
      ]),
      "50 for —s, 50",
      "argument:{Seconds}",
    ],
  ];
  for (const [display, expected, ...missing] of cases) {
    const readings = noted();
    assert.equal(displayText(display, readings), expected);
    assert.deepEqual([...readings.missing], missing);
  }
});

// Without a value to compare with, 50 is held against 0: not equal, but greater. An unknown
// attribute fails even `NotEqual`, as there is no number to compare.
test("a row shows when its condition holds", () => {
  const cases: [condition: unknown, holds: boolean, ...missing: string[]][] = [
    [undefined, true],
    [{ comparetype: "Never" }, true],
    [{ attributedef: "attribute'at 50'" }, false],
    [{ attributedef: "attribute'at 50'", comparevalue: "50" }, true],
    [{ attributedef: "attribute'at 50'", comparetype: "GreaterThan" }, true],
    [{ attributedef: "attribute'at 50'", comparetype: "LessOrEqual", comparevalue: 49 }, false],
    [{ attributedef: "attribute'at 50'", comparetype: "Alike" }, false, "condition:Alike"],
    [{ attributedef: "attribute'gone'", comparetype: "NotEqual" }, false, "gone"],
  ];
  for (const [condition, holds, ...missing] of cases) {
    const readings = noted();
    assert.equal(displayConditionHolds(condition, readings), holds, JSON.stringify(condition));
    assert.deepEqual([...readings.missing], missing);
  }
});
