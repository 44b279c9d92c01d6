import { recordOf, textOf } from "../../../../../shared/loose_values.ts";
import type { Definitions } from "./dumps.ts";

/** How the game chooses among the behaviours that an item's parts bring along. */
export interface BehaviorRules {
  /** By name; the higher number goes first. */
  priorities: ReadonlyMap<string, number>;
  /** By the class's name, that of its parent. */
  parents: ReadonlyMap<string, string>;
}

export function readBehaviorRules(file: unknown): BehaviorRules {
  const { enums, behaviorParents } = recordOf(file);
  const names = Object.entries(recordOf(recordOf(enums).EInventoryAspectSelectionPriority));
  const parents = Object.entries(recordOf(behaviorParents));
  return {
    priorities: new Map(names.map(([number, name]) => [textOf(name), Number(number) || 0])),
    parents: new Map(parents.map(([name, parent]) => [name, textOf(parent)])),
  };
}

/** "Class'/Script/Oak.FireBehavior'" is "FireBehavior". */
export const className = (reference: unknown): string =>
  textOf(reference).replace(/'$/, "").split(".").at(-1) ?? "";

/** A behaviour counts as one of each class that its own builds on. */
export function withAncestors(name: string, { parents }: BehaviorRules): string[] {
  const classes = new Set<string>();
  for (let at = name; at && !classes.has(at); at = parents.get(at) ?? "") classes.add(at);
  return [...classes];
}

/** An attribute whose value is a property of one of the item's behaviours. */
export interface BehaviorProperty {
  attribute: string;
  path: readonly string[];
  /** Among the attributes. */
  place: number;
}

/** By the behaviour's class and its field: "FireBehavior.damage". */
export type BehaviorProperties = ReadonlyMap<string, readonly BehaviorProperty[]>;

/** The dumps write all names of properties in lower case, but not the paths to them. */
export const propertyPath = (value: unknown): string =>
  textOf(recordOf(recordOf(value).property).propertypath).toLowerCase();

export function behaviorPropertiesIn(attributes: Definitions): BehaviorProperties {
  const properties = new Map<string, BehaviorProperty[]>();
  for (const [place, [attribute, { value, context }]] of [...attributes].entries()) {
    const behavior = className(recordOf(context).behaviortypetofurtherresolveto);
    if (!behavior || !textOf(recordOf(value).structtype).includes("PropertyValueResolver")) continue;
    const path = propertyPath(value).split(".");
    const field = `${behavior}.${path[0]}`;
    properties.set(field, [...(properties.get(field) ?? []), { attribute, path, place }]);
  }
  return properties;
}
