/** The one road on which the page hands items to players. */

import type { Answer } from "../../../page/actions/answers.ts";
import {
  type ActionResult,
  type Command,
  isUnanswered,
  outcomeOf,
  type Route,
  runCommand,
} from "../../../page/actions/command.ts";
import { annotateDeliveryFailureMessage, warnOfOldMod } from "../../../page/actions/delivery_readiness.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { markUsed } from "../../../page/controls/list_selection.ts";
import { actionSucceeded, isUnknownCommand, messageIn } from "../../../page/game/replies.ts";
import { targetNameFromValue } from "../../../shared/player_value.ts";
import { partyState, type Scope } from "../../party/page/index.ts";
import { serialDeliveryRows } from "../shared/delivery_rows.ts";
import { followOrder, toldDelivery } from "./orders.ts";

/** The game takes an order at once and works through it by itself; its status tells how far it is. */
const ORDER_MS = 2500;

interface Delivery {
  mode: Scope;
  text: string;
  /** What the page calls the items, as far as it knows. */
  names?: readonly string[];
  /** Of each item. */
  copies?: number;
  /** The items are brought to the level. */
  override: boolean;
  level: number;
  /** Where the player reads what becomes of it. */
  answer: Answer;
  /** Names the sender in the log. */
  label?: string;
  /** What is ticked where the items come from. */
  chosen?: ReadonlySet<unknown>;
  /** To whom: for one player, the game means whom it has named. */
  route: Route;
}

export const serialActionByMode = (mode: Scope) => `give_serial_${mode}` as const;

/** Copies of an item stand together. A text that is sent once goes out as it was typed. */
function expandSerialTextCopies(text: string, copies: number, label = "Serial delivery") {
  const rows = serialDeliveryRows(text);
  const totalCount = rows.length * copies;
  if (copies === 1 || !rows.length) return { text, totalCount };
  appendActivity(`${label}: ${rows.length} serial(s) × ${copies} = ${totalCount} total.`);
  const repeated = rows.flatMap((row) => Array<string>(copies).fill(row));
  return { text: repeated.join("\n"), totalCount };
}

/** What a slot of the Quick Menu keeps, to give it whenever it is pressed. */
export const pinnedDelivery = ({
  text,
  copies = 1,
  override,
  level,
  label,
}: Pick<Delivery, "text" | "copies" | "override" | "level" | "label">) => ({
  serial_text: expandSerialTextCopies(text, copies, label).text,
  serial_override_level: override,
  serial_level: level,
});

const warnOfMod = warnOfOldMod(async () => {
  const { currentVersionInfo } = await import("../../updates/page/index.ts");
  return currentVersionInfo();
});

/** Ends with the game's answer to the order; what becomes of that is told when it is known. */
export async function deliver(delivery: Delivery): Promise<ActionResult> {
  const { mode, copies = 1, override, level, answer, label, names = [] } = delivery;
  const expanded = expandSerialTextCopies(delivery.text, copies, label);
  let before = toldDelivery();
  let receiver = "";
  const command: Command = {
    action: serialActionByMode(mode),
    payload(named) {
      void warnOfMod();
      before = toldDelivery();
      // Whoever plays alone is not told his own name.
      if (mode === "selected" && partyState.players.length > 1) receiver = targetNameFromValue(named);
      return {
        serial_text: expanded.text,
        serial_override_level: override,
        serial_level: level,
        code_delivery_level: level,
      };
    },
    waitMs: ORDER_MS,
    answer,
    outcome: tellOrder,
  };
  const forgetUse = delivery.chosen && markUsed(delivery.chosen);
  const result = await runCommand(command, delivery.route);
  if (!actionSucceeded(result) && !isUnanswered(result)) {
    forgetUse?.();
  } else {
    const items = expanded.totalCount;
    const item = names.length === 1 ? names.join() : "";
    followOrder({ answer, items, item, receiver, isAccepted: !isUnanswered(result), before });
  }
  return result;
}

function tellOrder(result: ActionResult) {
  if (isUnanswered(result)) {
    const text = "The game has not answered yet. The items may be on their way: don't send them again.";
    return { text, kind: "warning" as const, isOpen: true };
  }
  const message = messageIn(result);
  if (actionSucceeded(result)) {
    return {
      text: message ? `Delivery accepted: ${message}` : "Delivery accepted.",
      kind: "warning" as const,
      isOpen: true,
    };
  }
  // No game has said this, or one whose mod is too old for it.
  const isOwn = !("data" in result) || result.status === 0 || isUnknownCommand(result);
  if (isOwn) return outcomeOf(result);
  const reason = annotateDeliveryFailureMessage(message);
  return {
    ...outcomeOf(result),
    text: reason ? `Delivery failed: ${reason}` : "Delivery failed.",
    kind: "bad" as const,
    isData: false,
  };
}
