import { textOf } from "../../../../../shared/loose_values.ts";
import { referenceWithin } from "../../game_data/references.ts";

/** The key of the attribute that a reference or a plain name means. */
export function attrKey(name: unknown): string {
  const text = textOf(name);
  const key = referenceWithin(text, "attribute") || (/^'?([^']*)'?$/.exec(text)?.[1] ?? text);
  return key.trim().toLowerCase();
}
