import { textOf } from "../../../../../shared/loose_values.ts";
import { reference } from "../../game_data/references.ts";
import type { StatContext } from "../context/stat_context.ts";
import { resolveAttribute } from "../evaluation/resolve_attribute.ts";

export const UNKNOWN = "—";

/** Notes on the way what a card's texts are made of, and what they lack. */
export interface Readings {
  context: StatContext;
  /** By the attribute's key. */
  values: Map<string, number | null>;
  missing: Set<string>;
}

export const attributeKey = (attribute: unknown): string =>
  reference(attribute, "attribute") || textOf(attribute).toLowerCase();

export function readAttribute(attribute: unknown, { context, values, missing }: Readings): number | null {
  const key = attributeKey(attribute);
  const value = resolveAttribute(key, context);
  if (value === null) missing.add(key);
  else values.set(key, value);
  return value;
}
