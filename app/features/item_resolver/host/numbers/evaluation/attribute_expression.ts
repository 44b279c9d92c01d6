import { evaluateArithmetic } from "../../../../../shared/expression/arithmetic.ts";
import { recordOf, textOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { pairsOf } from "../../game_data/values.ts";

interface Lookup {
  attribute: (name: unknown) => number | null;
  node: (node: unknown) => number | null;
}

/**
 * The value of an expression such as "attr(weapon_level) * Factor". What it names is written into it as numbers first,
 * as the game's tools do: a number that they write with an exponent, or right behind another minus sign, makes it
 * unknown.
 */
export function evalExpression(expression: unknown, lookup: Lookup): number | null {
  const { formula, variables } = isRecord(expression) ? expression : { formula: expression };
  if (typeof formula !== "string") return null;
  const values = pairsOf(recordOf(variables).variablevalues)
    .filter(({ key }) => textOf(key))
    .map(({ key, value }) => ({ name: textOf(key), value: variableOf(value, lookup) }));
  if (values.some(({ value }) => value === null)) return null;

  const withAttributes = formula.replace(/attr\(([^)]+)\)/gi, (_, name) =>
    String(lookup.attribute(name) ?? Number.NaN),
  );
  const written = values.reduce(
    (text, { name, value }) => text.replace(wholeWord(name), String(value)),
    withAttributes,
  );
  return evaluateArithmetic(written);
}

function variableOf(value: unknown, { attribute, node }: Lookup): number | null {
  const wanted = recordOf(value).value || value;
  const { type, value: name } = recordOf(wanted);
  return type === "Attribute" ? attribute(name) : node(wanted);
}

const wholeWord = (word: string): RegExp =>
  new RegExp(`(?<!\\w)${word.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&")}(?!\\w)`, "g");
