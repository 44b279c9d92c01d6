import { recordOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { isOn } from "../../game_data/values.ts";
import { type BehaviorProperty, className, withAncestors } from "../data/behaviors.ts";
import type { AspectEntry } from "../definitions/assemble_item.ts";
import type { StatData } from "../stat_data.ts";

/** What the item's behaviours say of its attributes. The aspects come with the one that goes first in front. */
export function behaviorValues(
  aspects: readonly AspectEntry[],
  { behaviorProperties, behaviorRules }: Pick<StatData, "behaviorProperties" | "behaviorRules">,
): [property: BehaviorProperty, node: unknown][] {
  const nodes = new Map<BehaviorProperty, unknown>();
  for (const { definition } of aspects) {
    const { behavior, bremovefromusemodes } = definition;
    if (!isRecord(behavior) || isOn(bremovefromusemodes)) continue;
    const classes = withAncestors(className(behavior.behaviorclass), behaviorRules);
    const fields = classes.flatMap((name) => Object.keys(behavior).map((field) => `${name}.${field}`));
    for (const property of fields.flatMap((field) => behaviorProperties.get(field) ?? [])) {
      const node = property.path.reduce<unknown>((value, step) => recordOf(value)[step], behavior);
      if (node !== undefined && !nodes.has(property)) nodes.set(property, node);
    }
  }
  // A value may build on that of an attribute further up.
  return [...nodes].sort(([left], [right]) => left.place - right.place);
}
