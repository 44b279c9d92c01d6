import { type Grammar, parseExpression } from "../../../shared/expression/parse_expression.ts";

/** What a template's placeholders name: "$data" is the card's model. */
export type Scope = Readonly<Record<string, unknown>>;

type Read = (scope: Scope) => unknown;

const PLACEHOLDER = /^\{\{(.*)\}\}$/s;
const QUOTED = /^'(.*)'$/s;

/** A missing value shows as nothing. */
export const shownText = (value: unknown): string =>
  value === undefined || value === null ? "" : String(value);

/** Whatever is missing on the way: the outcome is no value, never null. */
function readPath(path: string): Read {
  const steps = path.split(".").map((step) => step.trim());
  return (scope) =>
    steps.reduce<unknown>(
      (value, step) =>
        value !== undefined && value !== null && Object.hasOwn(Object(value), step)
          ? ((value as Scope)[step] ?? undefined)
          : undefined,
      scope,
    );
}

function lengthOf(value: unknown): number | undefined {
  if (value === undefined) throw new TypeError("There is no value to take the length of.");
  return typeof value === "string" || Array.isArray(value) ? value.length : undefined;
}

const joined = (left: unknown, right: unknown): unknown =>
  typeof left === "string" || typeof right === "string"
    ? shownText(left) + shownText(right)
    : Number(left) + Number(right);

/** Texts, numbers and truth values of different kinds are compared as numbers. */
const alike = (left: unknown, right: unknown): boolean =>
  left === right ||
  (typeof left !== typeof right &&
    typeof left !== "object" &&
    typeof right !== "object" &&
    Number(left) === Number(right));

/** Two texts compare as texts, all else as numbers. */
const isLess = (left: unknown, right: unknown): boolean =>
  typeof left === "string" && typeof right === "string" ? left < right : Number(left) < Number(right);

const onValues =
  (apply: (left: unknown, right: unknown) => unknown) =>
  (left: Read, right: Read): Read =>
  (scope) =>
    apply(left(scope), right(scope));

const TEMPLATE: Grammar<Read> = {
  tokens: /\{\{[^}]*\}\}|'[^']*'|\d+(?:\.\d+)?|\.length\b|[=!]==?|&&|\|\||\S/g,
  binary: [
    new Map([["||", (left, right) => (scope) => left(scope) || right(scope)]]),
    new Map([["&&", (left, right) => (scope) => left(scope) && right(scope)]]),
    new Map([
      ["==", onValues(alike)],
      ["!=", onValues((left, right) => !alike(left, right))],
      ["===", onValues((left, right) => left === right)],
      ["!==", onValues((left, right) => left !== right)],
    ]),
    new Map([
      ["<", onValues(isLess)],
      [">", onValues((left, right) => isLess(right, left))],
    ]),
    new Map([["+", onValues(joined)]]),
  ],
  prefix: new Map([["!", (value) => (scope) => !value(scope)]]),
  suffix: new Map([[".length", (value) => (scope) => lengthOf(value(scope))]]),
  operand(token) {
    const path = PLACEHOLDER.exec(token)?.[1];
    if (path !== undefined) return readPath(path);
    const value = /^\d/.test(token) ? Number(token) : QUOTED.exec(token)?.[1];
    if (value === undefined) throw new SyntaxError(`"${token}" stands for no value.`);
    return () => value;
  },
};

/** Every card asks the same few dozen. */
const known = new Map<string, Read>();

/** Throws for what is no expression, and for the length of nothing. */
export function evaluate(expression: string, scope: Scope): unknown {
  let read = known.get(expression);
  if (!read) {
    read = parseExpression(expression, TEMPLATE);
    known.set(expression, read);
  }
  return read(scope);
}
