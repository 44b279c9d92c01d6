import { bridgeAction } from "../../../page/bridge_action.ts";
import { resultMessage } from "../../../page/replies.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { partyState } from "../../party/page/index.ts";

const WAIT_MS = 60_000;

const backpackSerialsFromRows = (rows: readonly Record<string, unknown>[]): string[] => [
  ...new Set(rows.map(({ serial }) => textOf(serial)).filter((serial) => serial.startsWith("@U"))),
];

/**
 * What the named player carries at this moment, for the game to remember when it takes it away. Anything less than
 * his whole backpack is an error: what is not remembered can't be given back.
 */
export async function captureBackpackSerials(): Promise<{ serials: string[] }> {
  const payload = { target_player: partyState.selectedTarget };
  const result = await bridgeAction("read_inventory", payload, WAIT_MS);
  const { ok, queued, inventory } = result.data;
  const { equipped, backpack, truncated } = recordOf(inventory);
  if (ok !== true || queued === true || !Array.isArray(backpack) || !Array.isArray(equipped)) {
    throw new Error(`The backpack could not be read first: ${resultMessage(result)}`);
  }
  if (truncated) throw new Error("The backpack holds more than the game lists, so it can't be remembered.");
  return { serials: backpackSerialsFromRows([...recordsOf(equipped), ...recordsOf(backpack)]) };
}
