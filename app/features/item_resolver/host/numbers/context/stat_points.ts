/*
 * Turns the stat points on an item's aspects into modifiers. Points are summed by stat, multiplied
 * by the scale of the item's rarity and by the stat's own conversion, and shaped to suit the
 * modifier's type. Nothing is installed here: the caller gets the modifiers and a list of errors,
 * which the helpers fill as they go. What can't be worked out is left out and reported.
 */
import { recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import { reference } from "../../game_data/references.ts";
import { isOn, parseNum } from "../../game_data/values.ts";
import type { Definition, Definitions } from "../data/dumps.ts";
import type { AspectEntry, ItemAssembly } from "../definitions/assemble_item.ts";

interface StatModifier {
  /**
   * The reference as the stat's definition has it, not yet made into a key.
   */
  attribute: unknown;
  type: string;
  value: number;
}

interface StatModifierResult {
  /** How much the item's rarity makes of a point; null when it doesn't say, and then no point counts. */
  rarityScale: number | null;
  modifiers: StatModifier[];
  errors: string[];
}

/**
 * Gives null for a node that can't be worked out, which is not the same as 0.
 */
type Resolve = (node: unknown) => number | null;

/** Parts give points to an item's stats, "Damage" for one. These turn into changes of its attributes. */
export function collectStatModifiers(
  { sources, aspects, stats }: Pick<ItemAssembly, "sources" | "aspects" | "stats">,
  rarities: Definitions,
  resolve: Resolve,
): StatModifierResult {
  const errors: string[] = [];
  // A set, so parts that share a rarity name it once; sources without a rarity drop out.
  const keys = new Set(
    sources.map(({ definition }) => reference(definition.rarity, "rarity")).filter(Boolean),
  );
  const rarityScale = rarityScaleOf([...keys], rarities, resolve, errors);
  // Points of the whole item and those of one way to fire are converted apart, so that their factors multiply.
  const isOfOneMode = ({ definition }: AspectEntry) => Boolean(parseNum(definition.usemodebitmask));
  // Ten points on the whole gun and fifty on one way to fire make 1.1 * 1.5 = 1.65, where a single
  // sum would make 1.6.
  const groups = [aspects.filter((aspect) => !isOfOneMode(aspect)), aspects.filter(isOfOneMode)].map(
    (group) => pointsIn(group, resolve, errors),
  );
  if (!stats) errors.push("Missing native stat definition");
  // This comes after the points are read, so amounts that can't be resolved are reported even when
  // no point can count.
  if (!stats || rarityScale === null) return { rarityScale, modifiers: [], errors };

  const modifiers: StatModifier[] = [];
  for (const points of groups) {
    for (const [name, stat] of stats) {
      const amount = points.get(textOf(stat.stat).toLowerCase());
      // A stat without points, or whose points cancel out, is skipped before its conversion is
      // read and so can't report an error.
      if (!amount) continue;
      const scalar = resolve(stat.stattoattributemodifierscalar);
      const base = resolve(stat.basemultiplier ?? 1);
      if (scalar === null || base === null) errors.push(`Missing stat conversion: ${name}`);
      else if (!stat.definition) errors.push(`Missing attribute for stat: ${name}`);
      else modifiers.push(modifierOf(stat, amount * rarityScale * scalar * base));
    }
  }
  return { rarityScale, modifiers, errors };
}

function rarityScaleOf(
  keys: readonly string[],
  rarities: Definitions,
  resolve: Resolve,
  errors: string[],
): number | null {
  const scales = keys.map((key) => {
    const { raritybalancetablerowhandle: row, statmultipliercolumnname: columnname } = recordOf(
      rarities.get(key),
    );
    // The row handle and the column name together form a table lookup that resolve understands.
    const scale = row && columnname ? resolve({ datatablevalue: { ...recordOf(row), columnname } }) : null;
    if (scale === null) errors.push(`Missing rarity stat scale: ${key}`);
    return scale;
  });
  // Without a rarity there is no first scale, which ends in the same error as a conflict.
  // Different rarities are fine as long as their scales are equal.
  const [scale = null] = scales;
  if (scale !== null && scales.every((other) => other === scale)) return scale;
  errors.push("Missing or conflicting rarity stat scales");
  return null;
}

function pointsIn(aspects: readonly AspectEntry[], resolve: Resolve, errors: string[]): Map<string, number> {
  const points = new Map<string, number>();
  for (const { source, definition } of aspects) {
    for (const { stattagname, modifiervalue } of recordsOf(definition.statmodifiers)) {
      const stat = textOf(stattagname).toLowerCase();
      // Points without a stat, or for "None", are ignored without an error.
      if (!stat || stat === "none") continue;
      const amount = resolve(modifiervalue);
      if (amount === null) errors.push(`Unresolved stat amount: ${source}:${stat}`);
      else points.set(stat, (points.get(stat) ?? 0) + amount);
    }
  }
  return points;
}

/**
 * These types add an amount, so no change is 0; for the others the value is a factor, and no
 * change is 1.
 */
const ADDING: ReadonlySet<string> = new Set(["PreAdd", "PostAdd", "ScaleAdd"]);

/**
 * The points come in converted: 0.25 on a stat that is better at zero gives a factor of 0.75, or
 * -0.25 for an adding type.
 */
function modifierOf(stat: Definition, points: number): StatModifier {
  const type = textOf(stat.modifiertype) || "ScaleMultiply";
  const change = isOn(stat.bzeroisbetter) ? -points : points;
  // More points than a stat has room for make it perfect, never negative: no recoil rather than one upwards.
  return { attribute: stat.definition, type, value: ADDING.has(type) ? change : Math.max(0, 1 + change) };
}
