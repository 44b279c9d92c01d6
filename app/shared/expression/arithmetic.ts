import { type Grammar, parseExpression } from "./parse_expression.ts";

type Value = number | boolean;

const NUMBER = /(?:0|[1-9]\d*)(?:\.\d*)?|\.\d+/;

/** "++" and "--" are tokens that no rule accepts: "5--2" is refused, "5 - -2" is 7. */
const OPERATOR = />>>|===|!==|\*\*|<<|>>|==|!=|<=|>=|&&|\|\||\+\+|--|\S/;

const ARITHMETIC: Grammar<Value> = {
  tokens: new RegExp(`${NUMBER.source}|${OPERATOR.source}`, "g"),
  binary: [
    new Map([["||", (left, right) => left || right]]),
    new Map([["&&", (left, right) => left && right]]),
    new Map([["|", (left, right) => Number(left) | Number(right)]]),
    new Map([["&", (left, right) => Number(left) & Number(right)]]),
    new Map([
      ["==", (left, right) => Number(left) === Number(right)],
      ["!=", (left, right) => Number(left) !== Number(right)],
      ["===", (left, right) => left === right],
      ["!==", (left, right) => left !== right],
    ]),
    new Map([
      ["<", (left, right) => left < right],
      [">", (left, right) => left > right],
      ["<=", (left, right) => left <= right],
      [">=", (left, right) => left >= right],
    ]),
    new Map([
      ["<<", (left, right) => Number(left) << Number(right)],
      [">>", (left, right) => Number(left) >> Number(right)],
      [">>>", (left, right) => Number(left) >>> Number(right)],
    ]),
    new Map([
      ["+", (left, right) => Number(left) + Number(right)],
      ["-", (left, right) => Number(left) - Number(right)],
    ]),
    new Map([
      ["*", (left, right) => Number(left) * Number(right)],
      ["/", (left, right) => Number(left) / Number(right)],
    ]),
  ],
  prefix: new Map<string, (value: Value) => Value>([
    ["+", (value) => Number(value)],
    ["-", (value) => -Number(value)],
    ["!", (value) => !value],
  ]),
  power: new Map([["**", (left, right) => Number(left) ** Number(right)]]),
  operand(token) {
    if (!/^\.?\d/.test(token)) throw new SyntaxError(`"${token}" is no number.`);
    return Number(token);
  },
};

/** True counts as 1, false as 0; null for a text that is no expression, and for an outcome that is no finite number. */
export function evaluateArithmetic(text: string): number | null {
  try {
    const value = Number(parseExpression(text, ARITHMETIC));
    return Number.isFinite(value) ? value : null;
  } catch {
    // Also for one that is nested too deeply.
    return null;
  }
}
