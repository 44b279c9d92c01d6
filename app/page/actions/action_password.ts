import type { ActionReply, BridgeResult } from "../../shared/bridge.ts";
import type { Payload } from "../game/bridge_action.ts";
import { requestBackpackPassword } from "./dialogs.ts";

/** Commands that reach into a guest's backpack. */
const BACKPACK_ACTIONS: readonly string[] = [
  "chaos_empty_backpack",
  "chaos_drop_backpack",
  "chaos_drop_backpack_targeted",
];

const isBulkLoot = (refusal: ActionReply): boolean => refusal.password_kind === "bulk_loot";

/** The password goes nowhere but into these fields of the one command that is sent again. */
const unlocking = (refusal: ActionReply, password: string): Payload =>
  isBulkLoot(refusal)
    ? { bulk_loot_password: password }
    : { backpack_password: password, backpack_expected_target: refusal.backpack_target };

/**
 * Sends a command, and once more when the game wants the action password for it. `send` adds the fields that it
 * is given to the payload. Null: the user cancelled.
 */
export async function sendWithPassword(
  action: string,
  send: (unlocking: Payload) => Promise<BridgeResult<ActionReply>>,
  askPassword = requestBackpackPassword,
): Promise<BridgeResult<ActionReply> | null> {
  const result = await send({});
  const reply = result.data;
  const asksUser = isBulkLoot(reply) || BACKPACK_ACTIONS.includes(action);
  if (reply.password_required !== true || !asksUser) return result;
  const password = await askPassword(reply.password_kind);
  return password === null ? null : send(unlocking(reply, password));
}
