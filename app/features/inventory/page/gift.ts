/** How it is told that items are given away. */

import { actionSucceeded } from "../../../page/replies.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

export interface Gift {
  /** How many different codes. */
  count: number;
  copies: number;
  override: boolean;
  level: number;
  receiver: string;
  viewed: string;
}

const itemsOf = ({ count, copies }: Gift): string =>
  `${count} serial(s)${copies > 1 ? ` × ${copies} (${count * copies} total)` : ""}`;

export function describeGift(gift: Gift): string {
  const { override, level, receiver, viewed } = gift;
  return `${itemsOf(gift)}${override ? ` at L${level}` : ""} to ${receiver} (viewing ${viewed})`;
}

/** Empty when the reply has no words of its own. */
export const messageIn = (reply: unknown): string => {
  const { data, message } = recordOf(reply);
  return textOf(recordOf(data).message, message);
};

export function giftOutcome(gift: Gift, reply: unknown): string {
  const { count, copies, receiver } = gift;
  const items = count * copies > 1 ? `${itemsOf(gift)} ` : "";
  const outcome = actionSucceeded(reply) ? `Queued/sent ${items}to ${receiver}.` : "Give serial failed.";
  return messageIn(reply) || outcome;
}
