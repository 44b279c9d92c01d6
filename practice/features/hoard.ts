import {
  ARENA_HERE,
  HOARD_MAX_WAVE_TOTAL,
  HOARD_MAX_WAVE_TYPES,
  type HoardPoint,
  type HoardWave,
  hoardWaveTotalCount,
  readHoardPlan,
} from "../../app/features/hoard/shared/index.ts";
import type { Feature } from "../feature.ts";
import { type Job, progressOf } from "./job.ts";

/** With each step an enemy falls. */
interface Run extends Job {
  waves: readonly HoardWave[];
  pausedAt?: number;
}

const start = () => ({
  hoard: {
    arena_station: ARENA_HERE,
    harvested_points: [] as HoardPoint[],
    waves: [] as HoardWave[],
    run: null as Run | null,
  },
});

type State = ReturnType<typeof start>;

/** Six spawners in a ring. */
const spawnersAt = (arena: string): HoardPoint[] =>
  Array.from({ length: 6 }, (_, at) => {
    const [angle, x] = [(at / 6) * 2 * Math.PI, arena === ARENA_HERE ? 1200 : -48_000];
    return { x: x + Math.round(1500 * Math.cos(angle)), y: Math.round(1500 * Math.sin(angle)), z: 90 };
  });

const howMany = (enemies: number): string => `${enemies} ${enemies === 1 ? "enemy" : "enemies"}`;

/** Who is still standing, once so many have fallen. */
function battle(waves: readonly HoardWave[], fallen: number): string {
  let left = -fallen;
  const at = waves.findIndex((wave) => {
    left += hoardWaveTotalCount(wave);
    return left > 0;
  });
  return `Wave ${at + 1} of ${waves.length}: ${howMany(left)} left.`;
}

function tell({ hoard: { run, arena_station, harvested_points } }: State, now: number) {
  const places = { arena_station, harvested_points };
  if (!run) return { running: false, complete: false, message: "No hoard is running.", ...places };
  const { done, active } = progressOf(run, run.pausedAt ?? now);
  if (!active) {
    const message = `The hoard is beaten: ${howMany(run.steps)} in ${run.waves.length} wave(s).`;
    return { running: false, complete: true, message, ...places };
  }
  const running = run.pausedAt === undefined;
  const message = `${running ? "" : "Paused. "}${battle(run.waves, done)}`;
  return { running, complete: false, message, ...places };
}

const isSame = (waves: readonly HoardWave[], others: readonly HoardWave[]): boolean =>
  JSON.stringify(waves) === JSON.stringify(others);

const isTooLarge = (wave: HoardWave): boolean =>
  hoardWaveTotalCount(wave) > HOARD_MAX_WAVE_TOTAL || wave.entries.length > HOARD_MAX_WAVE_TYPES;

export const hoard = {
  start,

  actions: {
    hoard_set_plan({ hoard }, payload) {
      const { waves, arena_station, harvested_points } = readHoardPlan(payload);
      const tooLarge = waves.findIndex(isTooLarge);
      if (tooLarge >= 0) throw new Error(`Wave ${tooLarge + 1} has too many enemies.`);
      Object.assign(hoard, { waves, arena_station, harvested_points });
      return { message: `The plan has ${waves.length} wave(s).` };
    },

    hoard_harvest(state, _payload, now) {
      state.hoard.harvested_points = spawnersAt(state.hoard.arena_station);
      return { ...tell(state, now), message: "6 spawn points found." };
    },

    /** A run that was paused goes on, unless the plan is another one by now. */
    hoard_start(state, _payload, now) {
      const { hoard } = state;
      const { waves, run } = hoard;
      const empty = waves.findIndex(({ entries }) => !entries.length);
      if (empty >= 0 || !waves.length) throw new Error(`Wave ${Math.max(empty, 0) + 1} has no actors.`);
      if (!hoard.harvested_points.length) hoard.harvested_points = spawnersAt(hoard.arena_station);
      const pausedAt = run && isSame(run.waves, waves) ? run.pausedAt : undefined;
      hoard.run = {
        waves,
        steps: waves.reduce((total, wave) => total + hoardWaveTotalCount(wave), 0),
        startsAt: run && pausedAt !== undefined ? run.startsAt + now - pausedAt : now,
      };
      return tell(state, now);
    },

    hoard_stop(state, _payload, now) {
      const { run } = state.hoard;
      if (run && tell(state, now).running) run.pausedAt = now;
      return tell(state, now);
    },

    hoard_clear(state, _payload, now) {
      state.hoard.run = null;
      return { ...tell(state, now), message: "The run has ended, and its enemies are gone." };
    },

    hoard_status: (state, _payload, now) => tell(state, now),
  },
} satisfies Feature<State>;
