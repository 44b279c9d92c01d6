import { partyState } from "../../party/page/index.ts";

/**
 * What the player carries whom the game has named for the command, for it to remember when it takes that away. Anything
 * less than his whole backpack is an error: what is not remembered can't be given back.
 */
export async function captureBackpackSerials(): Promise<{ serials: string[] }> {
  const { readInventory, serialsOf } = await import("../../inventory/page/index.ts");
  const read = await readInventory(partyState.aimedTarget);
  if (!read.isComplete) throw new Error(`The backpack could not be read first: ${read.message}`);
  if (read.truncated)
    throw new Error("The backpack holds more than the game lists, so it can't be remembered.");
  return { serials: [...new Set(serialsOf([...read.equipped, ...read.backpack]))] };
}
