/** A wave of enemies: what it may hold, and how one that was stored is read. */

import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";

/** The game holds a wave to these two as well. */
export const HOARD_MAX_WAVE_TOTAL = 60;
export const HOARD_MAX_WAVE_TYPES = 12;

/** The options of a wave that are numbers, with what a new one has. */
export const waveRanges = {
  /** Any closer, and enemies land on top of the player. */
  distance: { min: 600, max: 4000, fallback: 900 },
  spacing: { min: 1, max: 5000, fallback: 125 },
  scale: { min: 0.05, max: 20, fallback: 1 },
  spawn_points: { min: 1, max: 12, fallback: 6 },
  burst: { min: 1, max: 6, fallback: 2 },
  /** In seconds. */
  stagger: { min: 0.15, max: 5, fallback: 0.45 },
} as const;

export interface HoardWaveEntry {
  /** The actor's name in the catalog. */
  actor_id: string;
  count: number;
}

export interface HoardWave extends Record<keyof typeof waveRanges, number> {
  /** In the order in which they were added. */
  entries: HoardWaveEntry[];
  aggro: string;
  cleanup_loot: boolean;
}

interface Range {
  min: number;
  max: number;
  fallback: number;
}

export function clampHoardNumber(value: unknown, { min, max, fallback }: Range): number {
  const number = Number(value);
  return Number.isFinite(number) ? Math.max(min, Math.min(max, number)) : fallback;
}

const defaultHoardEntry = ({ actor_id, count }: Record<string, unknown>): HoardWaveEntry => ({
  actor_id: textOf(actor_id),
  count: clampHoardNumber(Number(count) || 1, { min: 1, max: HOARD_MAX_WAVE_TOTAL, fallback: 1 }),
});

/** Reads whatever is given as a wave, and shares nothing with it. Without anything it is a new one. */
export function defaultHoardWave(record: unknown = {}): HoardWave {
  const wave = recordOf(record);
  const { distance, spacing, scale, spawn_points, burst, stagger } = waveRanges;
  return {
    entries: entriesIn(wave),
    distance: clampHoardNumber(wave.distance, distance),
    // Players may have set these two further than the fields do.
    spacing: numberOf(wave.spacing) ?? spacing.fallback,
    scale: numberOf(wave.scale) ?? scale.fallback,
    aggro: textOf(wave.aggro) || "passive",
    spawn_points: clampHoardNumber(wave.spawn_points, spawn_points),
    burst: clampHoardNumber(wave.burst, burst),
    stagger: clampHoardNumber(wave.stagger, stagger),
    cleanup_loot: wave.cleanup_loot === true,
  };
}

export const cloneHoardWave = (wave: HoardWave): HoardWave => defaultHoardWave(wave);

function entriesIn(wave: Record<string, unknown>): HoardWaveEntry[] {
  const read = (list: readonly unknown[]) =>
    list.map((entry) => defaultHoardEntry(recordOf(entry))).filter(({ actor_id }) => actor_id);
  const entries = read(Array.isArray(wave.entries) ? wave.entries : []);
  // Waves once had a single actor, in the wave itself.
  return entries.length ? entries : read([wave]);
}

/** It fights like the one before, with enemies of its own. */
export const nextHoardWave = (before?: HoardWave): HoardWave =>
  defaultHoardWave({ ...before, entries: [], distance: waveRanges.distance.fallback });

export const hoardWaveTotalCount = ({ entries }: HoardWave): number =>
  entries.reduce((total, { count }) => total + count, 0);

const entryOf = ({ entries }: HoardWave, actor: string): HoardWaveEntry | undefined =>
  entries.find(({ actor_id }) => actor_id === actor);

const roomIn = (wave: HoardWave): number => Math.max(0, HOARD_MAX_WAVE_TOTAL - hoardWaveTotalCount(wave));

/** Takes as many as there is room for. False when a wave has none for this actor. */
export function addActorToHoardWave(wave: HoardWave, actor: string, count = 1): boolean {
  const room = roomIn(wave);
  const entry = entryOf(wave, actor);
  if (entry) {
    const others = hoardWaveTotalCount(wave) - entry.count;
    bumpHoardEntryCount(wave, actor, count);
    return others < HOARD_MAX_WAVE_TOTAL;
  }
  if (!actor || !room || wave.entries.length >= HOARD_MAX_WAVE_TYPES) return false;
  wave.entries.push({ actor_id: actor, count: Math.min(count, room) });
  return true;
}

/** More or less of them, as far as the wave has room; the last one stays. */
export function bumpHoardEntryCount(wave: HoardWave, actor: string, change: number): void {
  const entry = entryOf(wave, actor);
  if (entry) entry.count = Math.max(1, entry.count + Math.min(change, roomIn(wave)));
}

export function removeActorFromHoardWave(wave: HoardWave, actor: string): void {
  wave.entries = wave.entries.filter(({ actor_id }) => actor_id !== actor);
}

/** What the game takes of them: so many kinds, and so many enemies in all. */
export function withinHoardLimits(entries: readonly HoardWaveEntry[]): HoardWaveEntry[] {
  let room = HOARD_MAX_WAVE_TOTAL;
  return entries
    .slice(0, HOARD_MAX_WAVE_TYPES)
    .map(({ actor_id, count }) => {
      const taken = Math.min(count, room);
      room -= taken;
      return { actor_id, count: taken };
    })
    .filter(({ count }) => count > 0);
}
