/** How much the players' backpacks and banks hold. */

import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { takeInt } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { toBoostScope } from "../../party/page/index.ts";

export const { backpackSize, bankSize, inventoryStatus } = elementGroup({
  backpackSize: "input",
  bankSize: "input",
  inventoryStatus: "p",
});

export const inventoryPayload = (): Payload => ({
  enabled: true,
  backpack_size: takeInt(backpackSize, { min: 1, max: 999_999, fallback: 999 }),
  bank_size: takeInt(bankSize, { min: 1, max: 999_999, fallback: 1500 }),
});

const common = { payload: inventoryPayload, pin: true } as const;

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#setInventorySelectedBtn",
    action: "set_backpack_bank_selected",
    route: toBoostScope,
  },
  { ...common, button: "#setInventoryAllBtn", action: "set_backpack_bank_all" },
];

export const wireCapacity = (): void => wireActionButtons(buttons);
