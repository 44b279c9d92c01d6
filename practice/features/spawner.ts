import type { Action, Feature, Payload } from "../feature.ts";
import { knownActors } from "./shipped_data.ts";

interface SpawnedActor {
  name: string;
  /** Near whom, or at a place of its own. */
  at: string | Payload;
}

const start = () => ({
  /** What has been spawned and is still there. */
  spawned_actors: [] as SpawnedActor[],
  aggro_mode: "passive",
  /** When the mod takes them away by itself; 0 when there is nothing to take away. */
  clears_at: 0,
  /** What the game's mods have written down. */
  sdk_log: [] as string[],
});

type State = ReturnType<typeof start> & { spawn_anchor: string };

const CLEARS_AFTER_MS = 300_000;
const LOST_LOOT = "IO_OakLostLootMachine";

const known = new Set([...knownActors(), "barrel"]);

const log = ({ sdk_log }: State, line: string): void => void sdk_log.push(`[Quillarn] ${line}`);

const textOf = (value: unknown): string => String(value ?? "").trim();

function spawn(state: State, action: string, names: readonly string[], payload: Payload, now: number) {
  const [name = ""] = names;
  if (!name) throw new Error("No actor is named.");
  const command = `QLN_${action} ${name} ${names.length}`;
  log(state, command);
  const isKnown = known.has(name);
  if (isKnown) {
    const at = (payload.world_xyz as Payload) ?? payload.spawn_anchor ?? state.spawn_anchor;
    state.spawned_actors.push(...names.map((name) => ({ name, at })));
    state.clears_at = now + CLEARS_AFTER_MS;
  } else log(state, `no live template found for ${name}`);
  const count = isKnown ? names.length : 0;
  log(state, `QLN_${action} spawned ${count} actor(s)`);
  // The mod says no more than that it has taken the command: what came of it stands in the log.
  return {
    message: "The spawning mod has run the command.",
    command,
    accepted: true,
    resolved: isKnown,
    spawned_count: count,
    alive_count: count,
    verification_status: "verified",
  };
}

const copies = (name: unknown, count: unknown): string[] => Array(Number(count) || 1).fill(textOf(name));

const look =
  (command: string): Action<State> =>
  (state, { dev_ai_name, dev_actor_name }) => {
    const name = textOf(dev_ai_name ?? dev_actor_name);
    const found = known.has(name) ? 1 : 0;
    log(state, `QLN_${command} ${name}`);
    log(state, `QLN_${command} returned ${found}/${found} for ${name}`);
    return { message: `Looked for ${name}.`, command: `QLN_${command} ${name}` };
  };

const tell =
  (command: string, message: (state: State) => string): Action<State> =>
  (state) => {
    log(state, `QLN_${command}`);
    log(state, message(state));
    return { message: message(state), command: `QLN_${command}` };
  };

const howMany = ({ spawned_actors }: State): string => `${spawned_actors.length} spawned actor(s)`;

export const spawner = {
  start,

  status: ({ clears_at }: State, now) => ({
    qln_autoclear: { armed: clears_at > 0, seconds_remaining: Math.max(0, clears_at - now) / 1000 },
  }),

  catchUp(state, now) {
    if (state.clears_at && state.clears_at <= now) Object.assign(state, { spawned_actors: [], clears_at: 0 });
  },

  actions: {
    dev_spawner_spawnai: (state, payload, now) =>
      spawn(state, "spawnai", copies(payload.dev_ai_name, payload.dev_ai_count), payload, now),
    dev_spawner_spawn: (state, payload, now) =>
      spawn(state, "spawn", copies(payload.dev_actor_name, payload.dev_actor_count), payload, now),
    dev_spawner_lostloot: (state, payload, now) => spawn(state, "lostloot", [LOST_LOOT], payload, now),
    dev_spawner_barrel_logo(state, payload, now) {
      const letters = textOf(payload.dev_logo_text).replace(/[|\s]/g, "");
      return spawn(state, "barrel_logo", copies(payload.dev_logo_actor, letters.length), payload, now);
    },
    dev_spawner_activate_last(state) {
      const last = state.spawned_actors.findLast(({ name }) => name.startsWith("IO_"));
      if (!last) throw new Error("No interactive object has been spawned yet.");
      return { message: `${last.name} is active.` };
    },
    dev_spawner_clear(state) {
      const message = `${howMany(state)} cleared.`;
      Object.assign(state, { spawned_actors: [], clears_at: 0 });
      return { message };
    },
    dev_spawner_reaggro: (state) => ({ message: `${howMany(state)} told: ${state.aggro_mode}.` }),
    dev_spawner_set_aggro(state, { aggro_mode }) {
      state.aggro_mode = textOf(aggro_mode);
      return { message: `Spawned actors: ${state.aggro_mode}.` };
    },
    dev_spawner_status: (state) => ({ message: `${howMany(state)} in this area.` }),
    dev_spawner_targets: look("targets"),
    dev_spawner_probeai: look("probeai"),
    dev_spawner_cache: look("cache"),
    dev_spawner_cache_status: tell("cache_status", () => `${known.size} actors are known here.`),
    dev_spawner_spawnerdiag: tell("spawnerdiag", () => "The spawner works."),
    dev_spawner_scriptdump: tell("scriptdump", (state) => state.spawned_actors.at(-1)?.name ?? "Nothing."),
    dev_spawner_logo_options: tell("logo_options", () => "Any barrel can stand for a letter."),
  },
} satisfies Feature<State>;
