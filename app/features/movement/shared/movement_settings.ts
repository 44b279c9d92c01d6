import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

/** The values are kept as the user typed them. */
export const DEFAULT_PRESET = {
  speedScale: "1.00",
  walkSpeed: "600",
  jumpHeight: "198",
  gravityScale: "1.00",
  stepHeight: "45",
  floorAngle: "44.8",
  floorZ: "0.71",
  sprintJumpGoal: "198",
  doubleJumpGoal: "198",
  slideJumpGoal: "198",
  glideSpeed: "1200",
  glideBoost: "0",
  glideAirControl: "0.60",
  dashSpeed: "2500",
  timeDilation: "1.00",
  /** The three jump goals count, not the one height. */
  individualJumpGoals: false,
  /** Vaulting costs no power. */
  zeroVaultOnApply: false,
};

export type MovementPreset = typeof DEFAULT_PRESET;

export interface MovementSettings {
  version: 1;
  /** Whole, or empty as long as none was saved. */
  preset: Partial<MovementPreset>;
  autoApplyOnStart: boolean;
  /** Empty as long as nothing was saved. */
  updated_at: string;
}

export const movementSettingsOperations = {
  loadMovementSettings: forPageAndPhone<[], StoreReadResult<MovementSettings>>(),
  saveMovementSettings: forPageAndPhone<
    [settings: Omit<MovementSettings, "updated_at">],
    StoreWriteReply<MovementSettings>
  >(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof movementSettingsOperations> {}
}
