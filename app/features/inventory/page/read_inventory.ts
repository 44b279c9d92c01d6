/** What a player carries, as the game tells it: in one answer, or in two by mods that don't know that command. */

import { isUnanswered, outcomeOf } from "../../../page/actions/command.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { actionSucceeded, isUnknownCommand, messageIn } from "../../../page/game/replies.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { InventoryEntry } from "../shared/inventory.ts";

const WAIT_MS = 60_000;

export interface InventoryReading {
  /** Nothing is missing. Only such a reading may take the place of an older one that is kept. */
  isComplete: boolean;
  /** The game will come to it later, and has told nothing yet. */
  isQueued: boolean;
  /** What the game says of it; may be empty. */
  message: string;
  /** Whose inventory it is, in the game's words. */
  reading: string;
  /** The game lists less than there is. */
  truncated: boolean;
  equipped: InventoryEntry[];
  backpack: InventoryEntry[];
}

type Reply = BridgeResult<ActionReply>;

const isQueued = ({ data }: Reply): boolean => data.queued === true;

/** Where no answer has come, or an older mod does not know the command, what is said of it is for the log. */
const saidIn = (reply: Reply): string =>
  isUnanswered(reply) || !reply.status || isUnknownCommand(reply)
    ? outcomeOf(reply, "read_inventory").text
    : messageIn(reply);

/** Without a target the game reads whom it has selected. */
export async function readInventory(target: string): Promise<InventoryReading> {
  const payload = target ? { target_player: target } : {};
  const reply = await bridgeAction("read_inventory", payload, WAIT_MS);
  const { inventory } = reply.data;
  const { equipped, backpack, truncated } = recordOf(inventory);
  // Some mods leave out a list that is empty. Without either, the answer tells of no inventory.
  const isWhole = Array.isArray(equipped) || Array.isArray(backpack);
  const lists = { equipped: recordsOf(equipped), backpack: recordsOf(backpack) };
  const hasRows = lists.equipped.length + lists.backpack.length > 0;
  const isAnswered = isRecord(inventory) && !isUnknownCommand(reply) && (hasRows || actionSucceeded(reply));
  // Nobody who can't be reached is asked again.
  if (!isAnswered && !isQueued(reply) && reply.status) return readInTwo(payload);
  return {
    isComplete: isAnswered && isWhole && !isQueued(reply) && reply.data.ok !== false,
    isQueued: isQueued(reply),
    message: saidIn(reply),
    reading: textOf(reply.data.reading),
    truncated: Boolean(truncated),
    ...lists,
  };
}

const isWorn = ({ origin, slot }: InventoryEntry): boolean => {
  const place = numberOf(slot) ?? -1;
  return (place >= 0 && place <= 64) || origin === "equipped" || origin === "active_weapon";
};

const entriesOf = ({ data }: Reply): unknown => recordOf(data.read_serials).entries ?? data.entries;

async function readInTwo(payload: { target_player?: string }): Promise<InventoryReading> {
  const worn = await bridgeAction("read_equipped_serials", payload, WAIT_MS);
  const carried = await bridgeAction("read_backpack_serials", payload, WAIT_MS);
  const replies = [worn, carried];
  const reading = textOf(...replies.map(({ data }) => data.reading));
  const common = { reading, truncated: false };
  if (replies.some(isQueued)) {
    return { ...common, isComplete: false, isQueued: true, message: "", equipped: [], backpack: [] };
  }

  const equipped = recordsOf(entriesOf(worn)).filter((entry) => entry.origin !== "backpack" && isWorn(entry));
  const wornSerials = new Set(equipped.map(({ serial }) => serial).filter(Boolean));
  // Some mods list there what is worn as well.
  const backpack = recordsOf(entriesOf(carried)).filter(
    (entry) => !isWorn(entry) && !wornSerials.has(entry.serial),
  );
  const isWhole = replies.some((reply) => Array.isArray(entriesOf(reply)));
  const failed = replies.find((reply) => !isWhole || !actionSucceeded(reply));
  const counts = `${equipped.length} equipped, ${backpack.length} backpack (legacy read).`;
  return {
    ...common,
    isComplete: !failed,
    isQueued: false,
    message: failed ? saidIn(failed) : `${reading || "Inventory"}: ${counts}`,
    equipped,
    backpack,
  };
}
