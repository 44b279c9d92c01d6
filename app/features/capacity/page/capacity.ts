/** How much the players' backpacks and banks hold. */

import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { type runAction, tellResult, toldIn } from "../../../page/actions/run_action.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { elementGroup } from "../../../page/elements.ts";
import { getInt } from "../../../page/fields.ts";
import { runScopedPlayerAction } from "../../boosts/page/index.ts";
import { boostOutput } from "../../party/page/index.ts";

export const { backpackSize, bankSize, inventoryStatus } = elementGroup({
  backpackSize: "input",
  bankSize: "input",
  inventoryStatus: "p",
});

export const inventoryPayload = (): Payload => ({
  enabled: true,
  backpack_size: getInt(backpackSize, { min: 1, max: 999_999, fallback: 999 }),
  bank_size: getInt(bankSize, { min: 1, max: 999_999, fallback: 1500 }),
});

const overBoostScope: typeof runAction = async (action, payload = {}) => {
  const result = await runScopedPlayerAction(action, { payload });
  tellResult(inventoryStatus, result);
  return result;
};

const common = { payload: inventoryPayload, pane: boostOutput, pin: true } as const;

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#setInventorySelectedBtn",
    action: "set_backpack_bank_selected",
    route: overBoostScope,
  },
  {
    ...common,
    button: "#setInventoryAllBtn",
    action: "set_backpack_bank_all",
    route: toldIn(inventoryStatus),
  },
];

export const wireCapacity = (): void => wireActionButtons(buttons);
