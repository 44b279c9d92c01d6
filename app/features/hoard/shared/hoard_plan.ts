/** A plan of waves: as the game takes it, and as the page keeps it. */

import { numberOf, recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import {
  clampHoardNumber,
  defaultHoardWave,
  type HoardWave,
  waveRanges,
  withinHoardLimits,
} from "./hoard_wave.ts";

/** The map cell in which the player stands; else a travel station to go to first. */
export const ARENA_HERE = "here";

export interface HoardPoint {
  x: number;
  y: number;
  z: number;
}

export interface HoardPlan {
  arena_station: string;
  /** Where the game's own spawners stand. */
  harvested_points: HoardPoint[];
  /** In the order in which they are run. */
  waves: HoardWave[];
}

const MOST_POINTS = 8;

/** A point that misses a number is none. */
export function normalizeHoardHarvestedPoints(value: unknown): HoardPoint[] {
  const points: HoardPoint[] = [];
  for (const point of recordsOf(value)) {
    const [x, y, z] = [point.x, point.y, point.z].map((number) => numberOf(number));
    if (x !== undefined && y !== undefined && z !== undefined) points.push({ x, y, z });
  }
  return points.slice(0, MOST_POINTS);
}

export const hoardPlanPayload = ({ arena_station, harvested_points, waves }: HoardPlan): HoardPlan => ({
  arena_station: arena_station || ARENA_HERE,
  harvested_points: normalizeHoardHarvestedPoints(harvested_points),
  waves: waves.map((wave) => ({
    ...defaultHoardWave(wave),
    entries: withinHoardLimits(wave.entries),
    // The game could do nothing with a size of 0.
    spacing: wave.spacing || waveRanges.spacing.fallback,
    scale: wave.scale || waveRanges.scale.fallback,
  })),
});

/** With the wave that the player was working on. */
interface StoredHoardPlan extends HoardPlan {
  selected_index: number;
}

/** There is always a wave to work on. */
export function readHoardPlan(stored: unknown): StoredHoardPlan {
  const { waves, selected_index, arena_station, harvested_points } = recordOf(stored);
  const read = Array.isArray(waves) && waves.length ? waves.map(defaultHoardWave) : [defaultHoardWave()];
  return {
    waves: read,
    selected_index: Math.floor(
      clampHoardNumber(selected_index, { min: 0, max: read.length - 1, fallback: 0 }),
    ),
    arena_station: textOf(arena_station) || ARENA_HERE,
    harvested_points: normalizeHoardHarvestedPoints(harvested_points),
  };
}
