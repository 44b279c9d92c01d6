/*
 * Turns display records into the texts of a card and decides whether a row's condition holds.
 * `displayText` picks by the record's type: a number is read through `readAttribute`, changed and
 * formatted, while a sentence fills its places by calling `displayText` again for its arguments.
 * What can't be shown becomes a dash, and the reason goes into the shared `readings.missing`,
 * where callers must look for what is lacking.
 */
import { numberOf, recordOf, textOf } from "../../../../../shared/loose_values.ts";
import { localized } from "../../game_data/localised_texts.ts";
import { isOn, pairsOf } from "../../game_data/values.ts";
import type { Definition } from "../data/dumps.ts";
import { written } from "../number_texts.ts";
import { attributeKey, type Readings, readAttribute, UNKNOWN } from "./readings.ts";

/** The text that a display record of the game's data describes. */
export function displayText(display: unknown, readings: Readings): string {
  const record = recordOf(display);
  // No display at all is an empty text and no lack; an empty record goes on and is noted as
  // `display:unknown`.
  if (!display) return "";
  const type = textOf(record.structtype);
  if (type.includes("NumericDisplayValue")) return numericText(record, readings);
  if (type.includes("StringDisplayValue")) return sentence(record, readings);
  readings.missing.add(`display:${type || "unknown"}`);
  return UNKNOWN;
}

function numericText(display: Definition, readings: Readings): string {
  if (isOn(display.bshowstatmodifier)) {
    // The running game alone adds these up.
    readings.missing.add(`modifier_display:${attributeKey(display.attributedef)}`);
    return UNKNOWN;
  }
  const value = readAttribute(display.attributedef, readings);
  if (value === null) return UNKNOWN;
  const shown = shownNumber(value, display);
  // Judged after the changes, so a value turned negative or to zero gets no plus.
  const sign = isOn(display.bdisplayplussign) && shown > 0 ? "+" : "";
  const unit = isOn(display.bdisplayaspercentage) ? "%" : "";
  const text = `${sign}${written(shown, digitsOf(display))}${unit}`;
  const format = isOn(display.buseformattext) ? localized(display.formattext) : "";
  return format ? format.replaceAll("$VALUE$", () => text) : text;
}

type Change = (value: number) => number;

const SIGNS: ReadonlyMap<unknown, Change> = new Map<unknown, Change>([
  ["OppositeSign", (value) => -value],
  ["Positive", Math.abs],
  ["Negative", (value) => -Math.abs(value)],
]);

const ROUNDINGS: ReadonlyMap<unknown, Change> = new Map<unknown, Change>([
  ["RoundToInt", Math.round],
  ["FloorToInt", Math.floor],
  ["CeilToInt", Math.ceil],
]);

const asItIs: Change = (value) => value;

function shownNumber(value: number, display: Definition): number {
  // The order counts. Rounding comes after the factor of 100, so 0.1234 as a percentage with
  // `RoundToInt` gives 12 and not 0. The sign turns after the bonus is taken, so 1.25 with
  // `OppositeSign` gives -0.25.
  const changes: Change[] = [
    isOn(display.bdisplayasoneminus) ? (number) => 1 - number : asItIs,
    // A factor of 1.25 is a bonus of 0.25.
    isOn(display.bcalculatewithreductionmath) ? (number) => (number > 0 ? number - 1 : number) : asItIs,
    SIGNS.get(display.signstyle) ?? asItIs,
    isOn(display.bdisplayaspercentage) ? (number) => number * 100 : asItIs,
    ROUNDINGS.get(display.roundingmode) ?? asItIs,
  ];
  return changes.reduce((number, change) => change(number), value);
}

/**
 * Null or an empty text means whole numbers; a field that is absent or no number means one digit.
 */
const digitsOf = ({ maximumfractionaldigits: digits }: Definition): number =>
  digits === null || digits === "" ? 0 : (numberOf(digits) ?? 1);

/** A text with places in braces, each for a display of its own. */
function sentence({ formattext, argsmap }: Definition, readings: Readings): string {
  let text = localized(formattext);
  for (const { key, value } of pairsOf(argsmap)) {
    const place = `{${textOf(key)}}`;
    // Skipped before it is read, so an argument that the text doesn't use leaves no note and no
    // value.
    if (!text.includes(place)) continue;
    const argument = displayText(value, readings);
    // The function keeps `$&` and the like in an argument's text from being read as a replacement
    // pattern.
    text = text.replaceAll(place, () => argument);
  }
  // Runs last: braces still left had no argument to fill them.
  return text.replace(/\{[^{}]+\}/g, (place) => {
    readings.missing.add(`argument:${place}`);
    return UNKNOWN;
  });
}

const COMPARISONS: ReadonlyMap<string, (value: number, other: number) => boolean> = new Map([
  ["Equal", (value, other) => value === other],
  ["NotEqual", (value, other) => value !== other],
  ["GreaterThan", (value, other) => value > other],
  ["GreaterOrEqual", (value, other) => value >= other],
  ["LessThan", (value, other) => value < other],
  ["LessOrEqual", (value, other) => value <= other],
]);

export function displayConditionHolds(condition: unknown, readings: Readings): boolean {
  const { attributedef, comparetype, comparevalue } = recordOf(condition);
  if (!attributedef) return true;
  const value = readAttribute(attributedef, readings);
  // An unknown value hides the row whatever the comparison, `NotEqual` too; `readAttribute` has
  // noted it.
  if (value === null) return false;
  const type = textOf(comparetype) || "Equal";
  const compare = COMPARISONS.get(type);
  if (!compare) readings.missing.add(`condition:${type}`);
  return compare?.(value, numberOf(comparevalue) ?? 0) ?? false;
}
