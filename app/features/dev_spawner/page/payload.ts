/** What the game is sent with each command of the spawner, read from the page's controls. Pins need it from the start. */

import { type Bounds, getFloat, getInt, getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { linesOf } from "../../../shared/lines_of.ts";
import { currentSpawnAnchor } from "../../party/page/index.ts";

export const spawnerFields = elementGroup({
  devAiName: "input",
  devAggroMode: "select",
  devActorCount: "input",
  devActorDistance: "input",
  devActorSpacing: "input",
  devActorScale: "input",
  devActorZOffset: "input",
  devActorWorldX: "input",
  devActorWorldY: "input",
  devActorWorldZ: "input",
  devActorClass: "input",
  devActorDelay: "input",
  devActorEnableStates: "input",
  devActorDisableStates: "input",
  devActorTargetLimit: "input",
  devActorNoActivate: "input",
  devActorIncludeNonGenerated: "input",
  devLogoText: "textarea",
  devLogoActor: "input",
  devLogoDistance: "input",
  devLogoHeight: "input",
  devLogoScale: "input",
  devLogoSpacing: "input",
  devLogoIncludeNonGenerated: "input",
});
const els = spawnerFields;

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const text =
  (field: Field, fallback = "") =>
  () =>
    getValue(field) || fallback;
/** The markup says how far a number may go, and what it is when the player has entered none. */
const limitsOf = ({ min, max, defaultValue }: HTMLInputElement): Bounds => ({
  min: Number(min),
  max: Number(max),
  fallback: Number(defaultValue),
});
const number = (field: HTMLInputElement) => () =>
  (field.step === "1" ? getInt : getFloat)(field, limitsOf(field));
const ticked = (box: HTMLInputElement) => () => box.checked;
const always = (value: unknown) => () => value;

const name = text(els.devAiName);
/** How many a click spawns. */
export const spawnCount = number(els.devActorCount);
const distance = number(els.devActorDistance);
const spacing = number(els.devActorSpacing);
const scale = number(els.devActorScale);
const zOffset = number(els.devActorZOffset);
const aggro = text(els.devAggroMode, "passive");

/** A line each, as the game wants them. */
export const devLogoText = (): string => linesOf(els.devLogoText.value).join("|");

const actor = {
  dev_actor_name: name,
  dev_actor_class: text(els.devActorClass),
  dev_actor_count: spawnCount,
  dev_actor_delay: number(els.devActorDelay),
  dev_actor_disable_states: text(els.devActorDisableStates),
  dev_actor_distance: distance,
  dev_actor_enable_states: text(els.devActorEnableStates),
  dev_actor_include_non_generated: ticked(els.devActorIncludeNonGenerated),
  dev_actor_no_activate: ticked(els.devActorNoActivate),
  dev_actor_scale: scale,
  dev_actor_spacing: spacing,
  dev_actor_z_offset: zOffset,
};

const ai = {
  dev_ai_name: name,
  dev_ai_count: spawnCount,
  dev_ai_direct_only: always(false),
  dev_ai_distance: distance,
  dev_ai_load: always(""),
  dev_ai_scale: scale,
  dev_ai_spacing: spacing,
  dev_ai_z_offset: zOffset,
};

const all = {
  ...actor,
  dev_actor_target_limit: number(els.devActorTargetLimit),
  ...ai,
  dev_ai_class: always(""),
  dev_ai_cache_index: always(0),
  dev_ai_cache_limit: always(10),
  dev_ai_advanced_spawn: always(true),
  dev_logo_actor: text(els.devLogoActor, "barrel"),
  dev_logo_distance: number(els.devLogoDistance),
  dev_logo_height: number(els.devLogoHeight),
  dev_logo_include_non_generated: ticked(els.devLogoIncludeNonGenerated),
  dev_logo_scale: number(els.devLogoScale),
  dev_logo_spacing: number(els.devLogoSpacing),
  dev_logo_text: devLogoText,
  aggro_mode: aggro,
  spawn_anchor: currentSpawnAnchor,
  mode: aggro,
  anchor: currentSpawnAnchor,
};

const read = (fields: Readonly<Record<string, () => unknown>>): Payload =>
  Object.fromEntries(Object.entries(fields).map(([field, value]) => [field, value()]));

/** A place of the world in place of one near somebody; where a part of it is left out, that is 0. */
export function worldPosition(): Payload {
  const fields = [els.devActorWorldX, els.devActorWorldY, els.devActorWorldZ];
  const typed = fields.map(getValue);
  const [x = 0, y = 0, z = 0] = typed.map(Number);
  // One that holds no number reads as an empty one.
  if (!typed.some(Boolean) || fields.some(({ validity }) => validity.badInput)) return {};
  const place = { x, y, z };
  return { world_xyz: place, xyz: place, ...place };
}

export const devSpawnerPayload = (): Payload => ({ ...read(all), ...worldPosition() });

/** A slot of the Quick Menu keeps what is spawned, and not where. */
const pinned: Readonly<Record<string, Parameters<typeof read>[0]>> = {
  dev_spawner_spawnai: ai,
  dev_spawner_spawn: actor,
  dev_spawner_lostloot: actor,
};

export const devSpawnerPin = (action: string): Payload => read(pinned[action] ?? {});

/** What will be sent is what the player sees, also where he has left out a number, or gone beyond its limits. */
export function keepWithinLimits(field: HTMLInputElement): void {
  if (field.min) field.value = String(number(field)());
}
