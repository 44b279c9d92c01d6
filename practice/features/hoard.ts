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
  pausedAt?: number;
}

const start = () => ({
  hoard: {
    arena_station: ARENA_HERE,
    waves: [] as HoardWave[],
    harvested_points: [] as HoardPoint[],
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

function tell({ hoard: { run, waves, arena_station, harvested_points } }: State, now: number) {
  const places = { arena_station, harvested_points };
  if (!run) return { running: false, complete: false, message: "No hoard is running.", ...places };
  const { done, active } = progressOf(run, run.pausedAt ?? now);
  if (!active) {
    const message = `The hoard is beaten: ${howMany(run.steps)} in ${waves.length} wave(s).`;
    return { running: false, complete: true, message, ...places };
  }
  const running = run.pausedAt === undefined;
  const message = `${running ? "" : "Paused. "}${battle(waves, done)}`;
  return { running, complete: false, message, ...places };
}

function refuseWhileRunning(state: State, now: number): void {
  if (tell(state, now).running) throw new Error("A hoard is running. Stop it first.");
}

export const hoard = {
  start,

  actions: {
    hoard_set_plan(state, payload, now) {
      refuseWhileRunning(state, now);
      const { waves, arena_station, harvested_points } = readHoardPlan(payload);
      for (const [at, wave] of waves.entries()) {
        if (hoardWaveTotalCount(wave) > HOARD_MAX_WAVE_TOTAL || wave.entries.length > HOARD_MAX_WAVE_TYPES)
          throw new Error(`Wave ${at + 1} has too many enemies.`);
      }
      // A paused run goes on as long as its waves stay.
      if (JSON.stringify(waves) !== JSON.stringify(state.hoard.waves)) state.hoard.run = null;
      Object.assign(state.hoard, { waves, arena_station, harvested_points });
      return { ...tell(state, now), message: `The plan has ${waves.length} wave(s).` };
    },

    hoard_harvest(state, _payload, now) {
      refuseWhileRunning(state, now);
      state.hoard.harvested_points = spawnersAt(state.hoard.arena_station);
      return { ...tell(state, now), message: "6 spawn points found." };
    },

    hoard_start(state, _payload, now) {
      refuseWhileRunning(state, now);
      const { hoard } = state;
      const empty = hoard.waves.findIndex(({ entries }) => !entries.length);
      if (empty >= 0 || !hoard.waves.length) throw new Error(`Wave ${empty + 1 || 1} has no actors.`);
      if (!hoard.harvested_points.length) hoard.harvested_points = spawnersAt(hoard.arena_station);
      const { run } = hoard;
      if (run?.pausedAt) hoard.run = { steps: run.steps, startsAt: run.startsAt + now - run.pausedAt };
      else {
        const steps = hoard.waves.reduce((total, wave) => total + hoardWaveTotalCount(wave), 0);
        hoard.run = { steps, startsAt: now };
      }
      return tell(state, now);
    },

    hoard_stop(state, _payload, now) {
      const { running } = tell(state, now);
      if (running && state.hoard.run) state.hoard.run.pausedAt = now;
      return tell(state, now);
    },

    hoard_clear(state, _payload, now) {
      state.hoard.run = null;
      return { ...tell(state, now), message: "The run has ended, and its enemies are gone." };
    },

    hoard_status: (state, _payload, now) => tell(state, now),
  },
} satisfies Feature<State>;
