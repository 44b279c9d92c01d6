/*
 * Gathers modifiers by attribute and applies them to a base value in a fixed order. addModifier
 * sorts each number into a list by its kind, so the order of arrival matters only between
 * overrides, where the last one wins. applyMods then reads the set without changing it.
 */
import { textOf } from "../../../../../shared/loose_values.ts";
import { attrKey } from "./attribute_key.ts";

/** What an item's parts do to one attribute. */
interface ModifierSet {
  override: number | null;
  preAdd: number[];
  scales: number[];
  postAdd: number[];
  /** These are added up before they scale. */
  scaleSimple: number[];
}

/** By the attribute's key. */
export type Modifiers = Map<string, ModifierSet>;

const emptyMods = (): ModifierSet => ({
  override: null,
  preAdd: [],
  scales: [],
  postAdd: [],
  scaleSimple: [],
});

const LISTS: ReadonlyMap<string, Exclude<keyof ModifierSet, "override">> = new Map([
  ["preadd", "preAdd"],
  ["postadd", "postAdd"],
  ["scaleadd", "scaleSimple"],
  ["scalesimple", "scaleSimple"],
  ["", "scaleSimple"],
  ["scalemultiply", "scales"],
  ["scale", "scales"],
  ["premultiply", "scales"],
]);

export function addModifier(modifiers: Modifiers, attribute: unknown, type: unknown, value: number) {
  const key = attrKey(attribute);
  // A NaN would spoil the whole result, so it is dropped before a set is created.
  if (!key || Number.isNaN(value)) return;
  const mods = modifiers.get(key) ?? emptyMods();
  modifiers.set(key, mods);
  const kind = textOf(type).toLowerCase();
  const list = LISTS.get(kind);
  // A kind that is neither in the table nor an override has no effect.
  if (list) mods[list].push(value);
  else if (kind === "override" || kind === "overridebasevalue") mods.override = value;
}

const sum = (start: number, values: readonly number[]) =>
  values.reduce((total, value) => total + value, start);

/** Null also where the numbers leave what can be shown. */
export function applyMods(base: number | null, mods: ModifierSet = emptyMods()): number | null {
  // An override can stand in for an unknown base; the other kinds need a start.
  const start = mods.override ?? base;
  if (start === null) return null;
  const scaled = mods.scales.reduce((value, scale) => value * scale, sum(start, mods.preAdd));
  // Base 10 with pre-add 2, scale 3, simple scale 0.5 and post-add 1 gives 12 * 3 * 1.5 + 1 = 55.
  const value = sum(scaled * (1 + sum(0, mods.scaleSimple)), mods.postAdd);
  return Number.isFinite(value) ? value : null;
}
