/** The values that the player sets: in the fields, in a preset, and as the game takes them. */

import { getFloat, getValue } from "../../../page/controls/fields.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { partyState } from "../../party/page/index.ts";
import { DEFAULT_PRESET, type MovementPreset } from "../shared/movement_settings.ts";

export const movementEls = elementGroup({
  movementSpeedScale: "input",
  movementWalkSpeed: "input",
  movementJumpHeight: "input",
  movementGravityScale: "input",
  movementStepHeight: "input",
  movementFloorAngle: "input",
  movementFloorZ: "input",
  movementSprintJumpGoal: "input",
  movementDoubleJumpGoal: "input",
  movementSlideJumpGoal: "input",
  movementIndividualJumpGoals: "input",
  movementGlideSpeed: "input",
  movementGlideBoost: "input",
  movementGlideAirControl: "input",
  movementDashSpeed: "input",
  movementZeroVaultOnApply: "input",
  movementTimeDilation: "input",
  movementFlySpeed: "input",
  movementScope: "select",
});

type ValueName = Exclude<keyof MovementPreset, "individualJumpGoals" | "zeroVaultOnApply">;

/** By their names in a preset: the fields, and what the game calls them. */
const fields: Readonly<Record<ValueName, readonly [field: HTMLInputElement, sentAs: string]>> = {
  speedScale: [movementEls.movementSpeedScale, "movement_speed_scale"],
  walkSpeed: [movementEls.movementWalkSpeed, "movement_walk_speed"],
  jumpHeight: [movementEls.movementJumpHeight, "movement_jump_height"],
  gravityScale: [movementEls.movementGravityScale, "movement_gravity_scale"],
  stepHeight: [movementEls.movementStepHeight, "movement_step_height"],
  floorAngle: [movementEls.movementFloorAngle, "movement_floor_angle"],
  floorZ: [movementEls.movementFloorZ, "movement_floor_z"],
  sprintJumpGoal: [movementEls.movementSprintJumpGoal, "movement_sprint_jump_goal"],
  doubleJumpGoal: [movementEls.movementDoubleJumpGoal, "movement_double_jump_goal"],
  slideJumpGoal: [movementEls.movementSlideJumpGoal, "movement_slide_jump_goal"],
  glideSpeed: [movementEls.movementGlideSpeed, "movement_glide_speed"],
  glideBoost: [movementEls.movementGlideBoost, "movement_glide_boost"],
  glideAirControl: [movementEls.movementGlideAirControl, "movement_glide_air_control"],
  dashSpeed: [movementEls.movementDashSpeed, "movement_dash_speed"],
  timeDilation: [movementEls.movementTimeDilation, "movement_time_dilation"],
};
const valueNames = Object.keys(fields) as ValueName[];

export const currentPreset = (): MovementPreset => ({
  ...DEFAULT_PRESET,
  ...Object.fromEntries(valueNames.map((name) => [name, getValue(fields[name][0]) || DEFAULT_PRESET[name]])),
  individualJumpGoals: movementEls.movementIndividualJumpGoals.checked,
  zeroVaultOnApply: movementEls.movementZeroVaultOnApply.checked,
});

export function showPreset(preset: MovementPreset): void {
  for (const name of valueNames) setTextValue(fields[name][0], preset[name] || DEFAULT_PRESET[name]);
  movementEls.movementIndividualJumpGoals.checked = preset.individualJumpGoals;
  movementEls.movementZeroVaultOnApply.checked = preset.zeroVaultOnApply;
}

/** What the game gets is in the range that the field shows to the player. */
const numberIn = (field: HTMLInputElement, fallback: number): number =>
  getFloat(field, { min: Number(field.min), max: Number(field.max), fallback });

const typedIn = (name: ValueName, fallback = Number(DEFAULT_PRESET[name])): number =>
  numberIn(fields[name][0], fallback);

export const movementScope = (): string => getValue(movementEls.movementScope) || "all";

export const scopePayload = (): Payload => ({ movement_scope: movementScope() });

export const timePayload = (): Payload => ({ movement_time_dilation: typedIn("timeDilation") });

export const flightPayload = (): Payload => ({
  ...scopePayload(),
  fly_speed: numberIn(movementEls.movementFlySpeed, 2400),
});

export const namedPlayerPayload = (): Payload => ({
  target_player: partyState.selectedTarget,
  infinite_jump_target: partyState.selectedTarget,
});

export function movementPayload(): Payload {
  const jump = typedIn("jumpHeight");
  return {
    ...Object.fromEntries(valueNames.map((name) => [fields[name][1], typedIn(name)])),
    // A kind of jump without a height of its own goes as high as the others.
    movement_sprint_jump_goal: typedIn("sprintJumpGoal", jump),
    movement_double_jump_goal: typedIn("doubleJumpGoal", jump),
    movement_slide_jump_goal: typedIn("slideJumpGoal", jump),
    movement_jump_velocity: jump,
    movement_jump_count: 2,
    movement_jump_off_z_factor: 0.5,
    movement_individual_jump_goals: movementEls.movementIndividualJumpGoals.checked,
    movement_zero_vault_on_apply: movementEls.movementZeroVaultOnApply.checked,
    ...flightPayload(),
    ...namedPlayerPayload(),
  };
}
