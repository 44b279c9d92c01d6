import type { ActionReply, BridgeResult } from "../../shared/bridge.ts";
import type { Payload } from "../game/bridge_action.ts";
import { askPlayer, type Question } from "./dialogs.ts";

/** Commands that reach into a guest's backpack. */
const BACKPACK_ACTIONS: readonly string[] = [
  "chaos_empty_backpack",
  "chaos_drop_backpack",
  "chaos_drop_backpack_targeted",
];

const isBulkLoot = (refusal: ActionReply): boolean => refusal.password_kind === "bulk_loot";

const BULK_LOOT = {
  title: "Unlock more than 70 items",
  text: "Enter the password once to unlock this installation, including deliveries over 70 items and guest backpack actions.",
  confirm: "Authorize delivery",
};

const BACKPACK = {
  title: "Unlock guest backpack action",
  text: "Enter the password once to unlock this installation, including guest backpack actions and deliveries over 70 items.",
  confirm: "Apply to selected player",
};

const question = (refusal: ActionReply): Question => ({
  name: "backpackPassword",
  ...(isBulkLoot(refusal) ? BULK_LOOT : BACKPACK),
  isFinal: false,
  field: {
    type: "password",
    label: "Action password",
    // It goes nowhere but into these fields of the one command that is sent again.
    adds: (password) =>
      isBulkLoot(refusal)
        ? { bulk_loot_password: password }
        : { backpack_password: password, backpack_expected_target: refusal.backpack_target },
  },
});

/**
 * Sends a command, and once more when the game wants the action password for it. `send` adds the fields that it
 * is given to the payload. Null: the user cancelled.
 */
export async function sendWithPassword(
  action: string,
  send: (unlocking: Payload) => Promise<BridgeResult<ActionReply>>,
  askUser = askPlayer,
): Promise<BridgeResult<ActionReply> | null> {
  const result = await send({});
  const reply = result.data;
  const asksUser = isBulkLoot(reply) || BACKPACK_ACTIONS.includes(action);
  if (reply.password_required !== true || !asksUser) return result;
  const unlocking = await askUser(question(reply));
  return unlocking ? send(unlocking) : null;
}
