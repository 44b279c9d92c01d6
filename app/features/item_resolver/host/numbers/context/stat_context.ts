/*
 * Prepares the context in which an item's attributes are worked out. The item's definitions are
 * assembled first, and the aspects that don't hold for the first way to fire are left out. Then
 * three steps fill the context in a fixed order: behaviours set the bases of attributes, effects
 * add modifiers, and stat points add further ones. They share the context's cache, which is
 * emptied whenever a base or the modifiers have changed, as a result kept from before could be out
 * of date.
 */
import { recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import type { CardRecord } from "../../../shared/card_record.ts";
import { isOn, parseNum } from "../../game_data/values.ts";
import { type BehaviorProperty, className, withAncestors } from "../data/behaviors.ts";
import type { Definition } from "../data/dumps.ts";
import {
  type AspectEntry,
  assembleItemDefinitions,
  type ItemAssembly,
} from "../definitions/assemble_item.ts";
import type { PartsOfItem } from "../definitions/item_sources.ts";
import { attrKey } from "../evaluation/attribute_key.ts";
import { addModifier } from "../evaluation/modifiers.ts";
import { type EvaluationContext, resolveValueNode } from "../evaluation/resolve_attribute.ts";
import type { StatData } from "../stat_data.ts";
import { collectStatModifiers } from "./stat_points.ts";

/** One item, ready for its attributes to be worked out. */
export interface StatContext extends EvaluationContext {
  /**
   * Still has the aspects of the second way to fire, which the context's own modifiers leave out.
   */
  assembled: ItemAssembly;
  /** Null when the item's rarity doesn't say how much its stat points count. */
  rarityScale: number | null;
  /** The keys of attributes that a part changes by an amount that can't be worked out. */
  unresolved: Set<string>;
  /**
   * Messages for a reader, while unresolved holds keys to look up.
   */
  errors: string[];
}

type StatItem = PartsOfItem & Pick<CardRecord, "element" | "level">;

/** A new item shows no wear. */
const NO_WEAR = ["weapon_wear", "weapon_rust", "weapon_dirt", "weapon_sun_damage"].map(
  (key): [string, number] => [key, 0],
);

/**
 * What these attributes are when nothing else sets them. They go into propertyBases first, so a
 * class default with the same key replaces them, and a behaviour's value replaces both.
 */
const PROPERTY_STARTS: readonly [string, number][] = [
  ["weapon_damage_modifier_add_critical_hit", 0],
  ["weapon_shot_cost", 1],
  ["weapon_projectile_per_shot", 1],
];

export function buildStatContext(data: StatData, item: StatItem): StatContext {
  const assembled = assembleItemDefinitions(data, item);
  const context: StatContext = {
    data,
    element: item.element.toLowerCase(),
    injected: new Map([["weapon_level", item.level ?? 0], ...NO_WEAR]),
    propertyBases: new Map([...PROPERTY_STARTS, ...classDefaultsOf(assembled, data)]),
    modifiers: new Map(),
    cache: new Map(),
    resolving: new Set(),
    assembled,
    rarityScale: null,
    unresolved: new Set(),
    errors: assembled.errors,
  };
  const { priorities } = data.behaviorRules;
  // An aspect without a priority counts as "Default", and a name that the rules don't have counts
  // as 0.
  const priorityOf = ({ definition }: AspectEntry) =>
    priorities.get(textOf(definition.selectionpriority) || "Default") ?? 0;
  const aspects = assembled.aspects.filter(isPrimary);
  // The sort is stable: aspects of equal priority stay in the item's order, and the earlier one
  // wins where the first value is kept.
  const byPriority = aspects.toSorted((left, right) => priorityOf(right) - priorityOf(left));

  // Behaviours go first because the amounts of effects and points may read the attributes they
  // set. Stat points go last, so their amounts are resolved with the effects already installed.
  // They take the unsorted aspects, as points are summed and priority has no say.
  takeBehaviorValues(context, byPriority, data);
  installEffects(context, byPriority);
  installStatPoints(context, aspects, data);
  return context;
}

function classDefaultsOf({ sources }: ItemAssembly, { classDefaults }: StatData) {
  // Of several item definitions with a class the last one decides. A class without defaults adds
  // none.
  const last = sources.findLast(({ kind, definition }) => kind === "item" && definition.class);
  return classDefaults.get(className(last?.definition.class)) ?? [];
}

function takeBehaviorValues(context: StatContext, aspects: readonly AspectEntry[], data: StatData) {
  for (const [{ attribute }, node] of behaviorValues(aspects, data)) {
    const value = resolveValueNode(node, context);
    // A null leaves the base from the class or the start values in place and marks the attribute.
    if (value === null) context.unresolved.add(attribute);
    else context.propertyBases.set(attribute, value);
    context.cache.clear();
  }
}

/** What the item's behaviours say of its attributes. The aspects come with the one that goes first in front. */
function behaviorValues(
  aspects: readonly AspectEntry[],
  { behaviorProperties, behaviorRules }: Pick<StatData, "behaviorProperties" | "behaviorRules">,
): [property: BehaviorProperty, node: unknown][] {
  // The key is the property object itself, which stays the same however many aspects or ancestor
  // classes lead to it.
  const nodes = new Map<BehaviorProperty, unknown>();
  for (const { definition } of aspects) {
    const { behavior, bremovefromusemodes } = definition;
    if (!isRecord(behavior) || isOn(bremovefromusemodes)) continue;
    const classes = withAncestors(className(behavior.behaviorclass), behaviorRules);
    // A BurstBehavior with a field "shot" is looked up as "BurstBehavior.shot" and then, through
    // its parent, as "FireBehavior.shot".
    const fields = classes.flatMap((name) => Object.keys(behavior).map((field) => `${name}.${field}`));
    for (const property of fields.flatMap((field) => behaviorProperties.get(field) ?? [])) {
      const node = property.path.reduce<unknown>((value, step) => recordOf(value)[step], behavior);
      // An undefined node leaves the property to an aspect further back; null is kept and blocks
      // those.
      if (node !== undefined && !nodes.has(property)) nodes.set(property, node);
    }
  }
  // A value may build on that of an attribute further up.
  return [...nodes].sort(([left], [right]) => left.place - right.place);
}

/** Every effect's amount is read before the first one is installed: their order changes no amount. */
function installEffects(context: StatContext, aspects: readonly AspectEntry[]) {
  // The map runs to its end while no effect is in the modifiers yet. In one loop, an effect that
  // adds the speed would see a speed that an earlier effect had tripled.
  const effects = aspects
    .flatMap(({ definition }) => effectsOf(definition))
    .map((effect) => ({ effect, value: resolveValueNode(effect.modifiervalue, context) }));
  for (const { effect, value } of effects) {
    if (value === null) context.unresolved.add(attrKey(effect.attributetomodify));
    else addModifier(context.modifiers, effect.attributetomodify, effect.modifiertype, value);
  }
  context.cache.clear();
}

/**
 * A block without a mask holds for the first way to fire, but one with mask 0 does not, unlike an
 * aspect with mask 0.
 */
const effectsOf = ({ attributeeffects, usemodeattributeeffects }: Definition) => [
  ...recordsOf(attributeeffects),
  ...recordsOf(usemodeattributeeffects)
    .filter(({ usemodebitmask }) => includesPrimary(usemodebitmask))
    .flatMap((block) => recordsOf(block.attributeeffects)),
];

function installStatPoints(context: StatContext, aspects: AspectEntry[], data: StatData) {
  const { rarityScale, modifiers, errors } = collectStatModifiers(
    { ...context.assembled, aspects },
    data.rarities,
    (node) => resolveValueNode(node, context),
  );
  for (const { attribute, type, value } of modifiers) addModifier(context.modifiers, attribute, type, value);
  context.rarityScale = rarityScale;
  // A new array, because context.errors is still the one that belongs to assembled, and pushing
  // would change that too.
  context.errors = [...context.errors, ...errors];
  context.cache.clear();
}

/** A gun may fire in two ways, each with its bit. A card shows the first, and what holds for all. */
const isPrimary = ({ definition: { usemodebitmask } }: AspectEntry): boolean =>
  !parseNum(usemodebitmask) || includesPrimary(usemodebitmask);

/**
 * The lowest bit is the first way to fire: 1 and 3 include it, 0 and 2 don't. A mask that is
 * missing or no number is read as 1.
 */
const includesPrimary = (mask: unknown): boolean => ((parseNum(mask) ?? 1) & 1) === 1;
