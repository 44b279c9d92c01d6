/** The values that the player sets: in the fields, in a preset, and as the game takes them. */

import { getFloat, getValue } from "../../../page/controls/fields.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup, fieldGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { stableFingerprint } from "../../../page/game/poll_coordinator.ts";
import { partyState } from "../../party/page/index.ts";
import { DEFAULT_PRESET, type MovementPreset } from "../shared/movement_settings.ts";

export const movementEls = elementGroup({
  movementFlySpeed: "input",
  movementScope: "select",
});

type Name = keyof MovementPreset;
type ValueName = { [Key in Name]: MovementPreset[Key] extends string ? Key : never }[Name];

const names = Object.keys(DEFAULT_PRESET) as Name[];
const fields = fieldGroup<Name, HTMLInputElement>("movement", names);
const isValue = (name: Name): name is ValueName => typeof DEFAULT_PRESET[name] === "string";

const settingOf = (name: Name): string | boolean =>
  isValue(name) ? getValue(fields[name]) || DEFAULT_PRESET[name] : fields[name].checked;

export const currentPreset = () =>
  Object.fromEntries(names.map((name) => [name, settingOf(name)])) as unknown as MovementPreset;

export const isShown = (preset: MovementPreset | null): boolean =>
  stableFingerprint(preset) === stableFingerprint(currentPreset());

/** The saved preset that the fields were last filled with: all else is the player's. */
let filledIn: MovementPreset | null = null;

export const isChanged = (): boolean => !isShown(filledIn);

export function noteFilledIn(): void {
  filledIn = currentPreset();
}

export function showPreset(preset: MovementPreset): void {
  for (const name of names) {
    if (isValue(name)) setTextValue(fields[name], preset[name] || DEFAULT_PRESET[name]);
    else fields[name].checked = preset[name] === true;
  }
}

export const showUsualTime = (): void => setTextValue(fields.timeDilation, DEFAULT_PRESET.timeDilation);

/** What the game gets is in the range that the field shows to the player. */
const numberIn = (field: HTMLInputElement, fallback: number): number =>
  getFloat(field, { min: Number(field.min), max: Number(field.max), fallback });

const typedIn = (name: ValueName, fallback = Number(DEFAULT_PRESET[name])): number =>
  numberIn(fields[name], fallback);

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

/** The game has the same names, in its own spelling: "movement_walk_speed". */
const sentAs = (name: Name): string =>
  `movement_${name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)}`;

export function movementPayload(): Payload {
  const jump = typedIn("jumpHeight");
  return {
    ...Object.fromEntries(
      names.map((name) => [sentAs(name), isValue(name) ? typedIn(name) : settingOf(name)]),
    ),
    // A kind of jump without a height of its own goes as high as the others.
    movement_sprint_jump_goal: typedIn("sprintJumpGoal", jump),
    movement_double_jump_goal: typedIn("doubleJumpGoal", jump),
    movement_slide_jump_goal: typedIn("slideJumpGoal", jump),
    movement_jump_velocity: jump,
    movement_jump_count: 2,
    movement_jump_off_z_factor: 0.5,
    ...flightPayload(),
    ...namedPlayerPayload(),
  };
}
