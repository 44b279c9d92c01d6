import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { getFloat, getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import type { PageFeature } from "../../../page/page_feature.ts";

const combatEls = elementGroup({
  combatDamageDealt: "input",
  combatDamageTaken: "input",
  combatAmmoRegen: "input",
  combatRepairMax: "input",
  combatRepairCooldown: "input",
  combatScope: "select",
});

const combatPayload = (): Payload => ({
  damage_dealt: getFloat(combatEls.combatDamageDealt, { min: 0.1, max: 1_000_000, fallback: 1 }),
  damage_taken: getFloat(combatEls.combatDamageTaken, { min: 0, max: 1_000_000, fallback: 1 }),
  ammo_regen: getFloat(combatEls.combatAmmoRegen, { min: 0, max: 1000, fallback: 0 }),
  repair_kit_max: getFloat(combatEls.combatRepairMax, { min: 0, max: 99, fallback: 3 }),
  repair_kit_cooldown: getFloat(combatEls.combatRepairCooldown, { min: 0, max: 600, fallback: 20 }),
  scope: getValue(combatEls.combatScope),
  sticky: false,
});

const combatButton = (button: string, action: string): ActionButton => ({
  button,
  action,
  payload: combatPayload,
  waitMs: 20_000,
});

const buttons: readonly ActionButton[] = [
  combatButton("#combatApplyBtn", "combat_tuning_apply"),
  combatButton("#combatReapplyBtn", "combat_tuning_reapply"),
  combatButton("#combatResetBtn", "combat_tuning_reset"),
];

export const combat: PageFeature = { name: "combat", wire: () => wireActionButtons(buttons) };
