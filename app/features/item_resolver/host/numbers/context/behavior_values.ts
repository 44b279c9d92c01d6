import { recordOf, textOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { className, isOfClass } from "../data/behaviors.ts";
import type { Definition } from "../data/dumps.ts";
import type { AspectEntry } from "../definitions/assemble_item.ts";
import type { StatData } from "../stat_data.ts";

export interface BehaviorValue {
  attribute: string;
  node: unknown;
}

/** What the item's behaviours say of its attributes. The aspects come with the one that goes first in front. */
export function behaviorValues(
  aspects: readonly AspectEntry[],
  { behaviorProperties, behaviorRules }: Pick<StatData, "behaviorProperties" | "behaviorRules">,
): BehaviorValue[] {
  const behaviors = aspects
    .filter(({ definition }) => textOf(definition.bremovefromusemodes) !== "true")
    .flatMap(({ definition: { behavior } }) => (isRecord(behavior) ? [behavior] : []));

  const ofClass = new Map<string, Definition[]>();
  const behaviorsOfClass = (wanted: string) => {
    const known = ofClass.get(wanted);
    if (known) return known;
    const found = behaviors.filter(({ behaviorclass }) =>
      isOfClass(className(behaviorclass), wanted, behaviorRules),
    );
    ofClass.set(wanted, found);
    return found;
  };

  return behaviorProperties.flatMap(({ attribute, behaviorClass, path }) => {
    const nodes = behaviorsOfClass(behaviorClass).map((behavior) => propertyValue(behavior, path));
    const node = nodes.find((each) => each !== undefined);
    return node === undefined ? [] : [{ attribute, node }];
  });
}

/** The value at a path such as "damage.base"; undefined where there is none. */
export const propertyValue = (value: unknown, path: string): unknown =>
  path.split(".").reduce((at, step) => {
    const fields = Object.entries(recordOf(at));
    return fields.find(([name]) => name.toLowerCase() === step.toLowerCase())?.[1];
  }, value);
