import { textOf } from "../../../../../shared/loose_values.ts";
import type { NamingFactors } from "../../../shared/card_record.ts";
import { pairsOf } from "../../game_data/values.ts";
import type { StatContext } from "../context/stat_context.ts";
import type { Definitions } from "../data/dumps.ts";
import { attrKey } from "../evaluation/attribute_key.ts";
import { applyMods } from "../evaluation/modifiers.ts";

/** How much the parts alone change what a gun is named after: neither its base values nor its level count. */
export function namingFactors(globals: Definitions, { modifiers, unresolved }: StatContext): NamingFactors {
  const attributes = pairsOf(globals.get("def_globals_oak_inventory")?.inventorynamingattributes);
  return Object.fromEntries(
    attributes.map(({ key, value }) => {
      const attribute = attrKey(value);
      const mods = modifiers.get(attribute);
      const factor = applyMods(1, mods && { ...mods, override: null });
      return [textOf(key), unresolved.has(attribute) ? null : factor];
    }),
  );
}
