import type { Feature, Payload } from "../feature.ts";
import { caps } from "./characters.ts";
import { type Job, progressOf } from "./job.ts";
import type { GroundLoot } from "./movement.ts";
import { type PartyState, playersIn } from "./party.ts";
import { knownPools } from "./shipped_data.ts";

const MOST_ITEMS = 100;

/** Many pools drop several at a time, so that nobody waits for minutes. */
const MOST_STEPS = 40;

interface PoolRun extends Job {
  pools: string[];
  /** How many items each drops. */
  count: number;
  /** How many pools have had their turn. */
  done: number;
  failures: number;
  cancelled: boolean;
}

const start = () => ({
  /** The last one stays, for its outcome. */
  pool_run: null as PoolRun | null,
});

type State = PartyState & GroundLoot & ReturnType<typeof start>;

/** Near whom things appear. */
function nameOfPlace(state: State): string {
  const scope = { selected: "selected", party: "nonhost" }[state.spawn_anchor] ?? "local";
  return playersIn(state, scope)[0]?.name ?? "";
}

function countIn({ itempool_count, itempool_level }: Payload): number {
  const [count, level, highest] = [Number(itempool_count), Number(itempool_level), caps.item_level_cap];
  if (!(count >= 1 && count <= MOST_ITEMS)) throw new Error(`A pool drops 1 to ${MOST_ITEMS} items.`);
  if (!(level >= 1 && level <= highest)) throw new Error(`Items have a level from 1 to ${highest}.`);
  return count;
}

function drop(state: State, name: unknown, count: number): string {
  const pool = knownPools().find(({ itempool }) => itempool && itempool === name);
  if (!pool) throw new Error(`There is no item pool "${name}".`);
  const near = nameOfPlace(state);
  const items = Array.from({ length: count }, () => ({
    near,
    distance: 2,
    hidden: false,
    pool: String(name),
  }));
  state.ground_loot = [...state.ground_loot, ...items];
  return `${pool.display_name}: ${count} item(s) dropped near ${near}.`;
}

const isActive = ({ done, pools, cancelled }: PoolRun): boolean => done < pools.length && !cancelled;

function progress({ pool_run: run, players }: State) {
  if (!run) return { active: false, message: "No item pools are being spawned." };
  const { done, failures, pools, cancelled } = run;
  const counts = `${done} of ${pools.length} item pools`;
  return {
    active: isActive(run),
    message: cancelled ? `Stopped after ${counts}.` : `${counts} spawned.`,
    steps_total: pools.length,
    steps_done: done,
    percent: Math.round((done / pools.length) * 100),
    ok_count: done - failures,
    failed_count: failures,
    players: players.length,
  };
}

export const itemPools = {
  start,

  catchUp(state, now) {
    const { pool_run: run } = state;
    if (!run || !isActive(run)) return;
    const due = Math.ceil((progressOf(run, now).done / run.steps) * run.pools.length);
    for (const pool of run.pools.slice(run.done, due)) {
      run.done++;
      try {
        drop(state, pool, run.count);
      } catch {
        run.failures++;
      }
    }
  },

  status: (state) => (state.pool_run ? { itempool_bulk: progress(state) } : {}),

  actions: {
    spawn_itempool: (state, payload) => ({ message: drop(state, payload.itempool_name, countIn(payload)) }),

    spawn_itempool_all(state, payload, now) {
      const { itempool_names: names } = payload;
      if (state.pool_run && isActive(state.pool_run)) throw new Error("Item pools are still being spawned.");
      if (!Array.isArray(names) || !names.length) throw new Error("No item pool is meant.");
      state.pool_run = {
        pools: names.map(String),
        count: countIn(payload),
        steps: Math.min(names.length, MOST_STEPS),
        startsAt: now,
        done: 0,
        failures: 0,
        cancelled: false,
      };
      return { ...progress(state), message: `Spawning ${names.length} item pools.` };
    },

    spawn_itempool_cancel(state) {
      const { pool_run: run } = state;
      if (!run || !isActive(run)) throw new Error("No item pools are being spawned.");
      run.cancelled = true;
      return progress(state);
    },
  },
} satisfies Feature<State>;
