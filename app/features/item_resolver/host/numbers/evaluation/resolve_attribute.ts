import { recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { parseNum } from "../../game_data/values.ts";
import { getDatatableCell, normalizeDatatableName } from "../data/data_tables.ts";
import type { Definition } from "../data/dumps.ts";
import type { StatData } from "../stat_data.ts";
import { evalExpression } from "./attribute_expression.ts";
import { attrKey } from "./attribute_key.ts";
import { applyMods, type Modifiers } from "./modifiers.ts";

/** What one item's attributes are worked out from. */
export interface EvaluationContext {
  data: Pick<StatData, "tables" | "attributes" | "statusDefaults">;
  /** In lower case; empty without one. */
  element: string;
  /** What the item itself says, by the attribute's key. */
  injected: Map<string, number>;
  /** What its behaviours and its class say. */
  propertyBases: Map<string, number>;
  modifiers: Modifiers;
  /** Outcomes; whoever changes one of the above clears them. */
  cache: Map<string, number | null>;
  /** What is being worked out just now: definitions may go in a circle. */
  resolving: Set<string>;
}

const DEEPEST_ATTRIBUTE = 32;
const DEEPEST_NODE = 24;

/** An attribute's value for the item; null where the data doesn't say it. */
export function resolveAttribute(name: unknown, context: EvaluationContext, depth = 0): number | null {
  const key = attrKey(name);
  if (!key || depth > DEEPEST_ATTRIBUTE) return null;
  const { cache, resolving, injected, propertyBases, modifiers } = context;
  const known = cache.get(key);
  if (known !== undefined) return known;
  if (resolving.has(key)) return null;
  resolving.add(key);
  const base = injected.get(key) ?? propertyBases.get(key) ?? definedBase(key, context, depth);
  const value = applyMods(base, modifiers.get(key));
  cache.set(key, value);
  resolving.delete(key);
  return value;
}

type Evaluate = (definition: Definition, context: EvaluationContext, depth: number) => number | null;

const unknown: Evaluate = () => null;

/** By the kind of resolver that a definition names; any other is read as a value node. */
const KINDS: readonly [kind: string, evaluate: Evaluate][] = [
  ["balanceformulavalueresolver", evalBalanceFormula],
  [
    "gbxexpressionvalueresolver",
    ({ expression }, context, depth) => evalExpression(expression, lookupIn(context, depth)),
  ],
  ["gbxconditionalattributevalueresolver", evalConditional],
  ["oakstatuseffectapplicationdefaultsvalueresolver", elementDefault],
  [
    "gbxconstantattributevalueresolver",
    (definition, context, depth) => resolveValueNode(definition.attributeinit ?? definition, context, depth),
  ],
  // These two stand in `propertyBases` and `injected`, or nowhere.
  ["propertyvalueresolver", unknown],
  ["inventorystatscontainervalueresolver", unknown],
  [
    "balancestatevalueresolver",
    ({ valuetoresolve }, { injected }) =>
      /experiencelevel/i.test(textOf(valuetoresolve)) ? (injected.get("weapon_level") ?? null) : null,
  ],
];

function definedBase(key: string, context: EvaluationContext, depth: number): number | null {
  const definition = recordOf(context.data.attributes.get(key)?.value);
  const type = textOf(definition.structtype).toLowerCase();
  const evaluate = KINDS.find(([kind]) => type.includes(kind))?.[1] ?? resolveValueNode;
  return evaluate(definition, context, depth);
}

/** A number, or a record that says where one stands: as a constant, in a table's cell, or in another attribute. */
export function resolveValueNode(node: unknown, context: EvaluationContext, depth = 0): number | null {
  if (depth > DEEPEST_NODE) return null;
  if (!isRecord(node)) return parseNum(node);
  const value =
    constantOf(node) ??
    (isRecord(node.datatablevalue) ? getDatatableCell(context.data.tables, node.datatablevalue) : null) ??
    (node.attribute ? resolveAttribute(node.attribute, context, depth + 1) : null);
  return value === null ? null : value * (parseNum(node.postscale) ?? 1);
}

/** A constant beside a real table is a leftover of the game's editor. */
function constantOf({ constant, datatablevalue }: Definition): number | null {
  const { datatable } = recordOf(datatablevalue);
  const isAlone = !datatablevalue || normalizeDatatableName(datatable) === "none";
  return isAlone ? parseNum(constant) : null;
}

const lookupIn = (context: EvaluationContext, depth: number) => ({
  attribute: (name: unknown) => resolveAttribute(name, context, depth + 1),
  node: (node: unknown) => resolveValueNode(node, context, depth + 1),
});

function evalBalanceFormula(definition: Definition, context: EvaluationContext, depth = 0): number | null {
  const { node } = lookupIn(context, depth);
  const [multiplier, level, power] = [definition.multiplier, definition.level, definition.power].map(node);
  if (multiplier == null || level == null || power == null) return null;
  return multiplier * level ** power * (node(definition.scalar) ?? 1) + (node(definition.offset) ?? 0);
}

function evalConditional(definition: Definition, context: EvaluationContext, depth: number): number | null {
  const lookup = lookupIn(context, depth);
  const holds = ({ externalattribute, type, inlinestruct }: Partial<Definition>): boolean => {
    if (externalattribute) return Boolean(lookup.attribute(externalattribute));
    return (
      type === "ValueResolver" &&
      Boolean(evalExpression(recordOf(inlinestruct).expression, lookupIn(context, depth + 1)))
    );
  };
  const row = recordsOf(definition.conditionalvalues).find(({ condition }) => holds(recordOf(condition)));
  return row ? lookup.node(row.value) : lookup.node(definition.defaultvalue ?? 0);
}

/** Only the item's first element is known. */
function elementDefault(
  { index, property }: Definition,
  { data, element }: EvaluationContext,
): number | null {
  if (!element || parseNum(index)) return null;
  const row = recordsOf(data.statusDefaults?.data).find(
    (each) => textOf(each.row_name).toLowerCase() === element,
  );
  const cell = recordOf(row?.row_value)[textOf(property).toLowerCase()];
  const value = parseNum(recordOf(cell).value);
  return value === null ? null : Math.fround(value);
}
