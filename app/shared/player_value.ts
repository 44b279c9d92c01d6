/** How a player of the party is named: "1|Bob", the slot and the name, for people change slots. */

import type { ActionReply, BridgeStatus, RosterPlayer } from "./bridge.ts";
import { textOf } from "./loose_values.ts";

/** What the game says of a player; either part may be missing while somebody joins. */
export type PartyMember = Partial<Record<keyof RosterPlayer, unknown>>;

export const nameOf = (name: unknown): string => (typeof name === "string" ? name : "");

export const hasIndex = (index: unknown): boolean => textOf(index) !== "";

export function playerValue({ index, name }: PartyMember): string {
  const called = nameOf(name);
  if (!hasIndex(index)) return called;
  return called ? `${index}|${called}` : String(index);
}

/** Whom the game has named, as its status tells it and its answer to a naming; empty for nobody. */
export const selectedTargetFromStatus = ({
  selected_player_index: index,
  selected_player: name,
}: Partial<BridgeStatus> | ActionReply): string => playerValue({ index, name: nameOf(name).trim() });

/** A name may hold the sign itself, so only the first one divides. */
export function targetNameFromValue(value: string): string {
  const text = value.trim();
  const at = text.indexOf("|");
  if (at >= 0) return text.slice(at + 1).trim();
  return /^\d+$/.test(text) ? "" : text;
}

export const targetIndexFromValue = (value: string): string =>
  /^\d+$/.exec(value.split("|")[0]?.trim() ?? "")?.[0] ?? "";

/** Mods tell more of him in one place than in another: what both tell is the same. */
export function isSamePlayer(one: string, other: string): boolean {
  if (!one || !other) return one === other;
  const isSame = (partOf: (value: string) => string) =>
    !partOf(one) || !partOf(other) || partOf(one) === partOf(other);
  return isSame(targetIndexFromValue) && isSame((value) => targetNameFromValue(value).toLowerCase());
}

/** For so long after it has named somebody, the game's status may still tell of the player before. */
export const STATUS_LAG_MS = 1000;

/** Whoever clicks sooner, once another player has been named, has not seen that yet. */
export const SEEN_MS = 1500;

export const justNamed = (name: string): string =>
  `${name} has just been named. Nothing was sent: look, then try again.`;
