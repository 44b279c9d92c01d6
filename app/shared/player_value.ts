/** How a player of the party is named: "1|Bob", the slot and the name, for people change slots. */

import type { ActionReply, BridgeStatus, RosterPlayer } from "./bridge.ts";
import { recordsOf, textOf } from "./loose_values.ts";

/** What the game says of a player; either part may be missing while somebody joins. */
export type PartyMember = Partial<Record<keyof RosterPlayer, unknown>>;

export const nameOf = (name: unknown): string => (typeof name === "string" ? name : "");

export const hasIndex = (index: unknown): boolean => textOf(index) !== "";

export function playerValue({ index, name }: PartyMember): string {
  const called = nameOf(name);
  if (!hasIndex(index)) return called;
  return called ? `${index}|${called}` : String(index);
}

/**
 * Whom the game has named, as its status tells it and its answer to a naming; empty for nobody. Where it gives a slot
 * alone, its list of players says who stands there.
 */
export function selectedTargetFromStatus({
  selected_player_index: index,
  selected_player: told,
  players,
}: Partial<BridgeStatus> | ActionReply): string {
  const name = nameOf(told).trim();
  const inSlot = hasIndex(index) && recordsOf(players).find((player) => player.index === index);
  return playerValue({ index, name: name || (inSlot && nameOf(inSlot.name).trim()) });
}

/** The same of its answer alone, which need not repeat for whom it was asked. */
export const targetNamedBy = (answer: ActionReply, asked: string): string =>
  ("selected_player" in answer && selectedTargetFromStatus(answer)) || asked;

/** A name may hold the sign itself, so only the first one divides. */
export function targetNameFromValue(value: string): string {
  const text = value.trim();
  const at = text.indexOf("|");
  if (at >= 0) return text.slice(at + 1).trim();
  return /^\d+$/.test(text) ? "" : text;
}

export const targetIndexFromValue = (value: string): string =>
  /^\d+$/.exec(value.split("|")[0]?.trim() ?? "")?.[0] ?? "";

export const playerNameKey = (name: unknown): string => nameOf(name).trim().toLowerCase();

/** Two players may have the same name. */
export const namesakesOf = (key: string, players: readonly PartyMember[]): PartyMember[] =>
  players.filter((player) => playerNameKey(player.name) === key);

/**
 * The same player in the party as it is now, or an empty text. Whoever has left is nobody: his slot may be another
 * player's by now.
 */
export function resolveTargetValue(value: string, players: readonly PartyMember[]): string {
  const name = playerNameKey(targetNameFromValue(value));
  const index = targetIndexFromValue(value);
  if (!name && !index) return "";
  const namesakes = name ? namesakesOf(name, players) : [];
  const player =
    (name ? namesakes : players).find((player) => String(player.index) === index) ?? namesakes[0];
  return player ? playerValue(player) : "";
}

/** In sentences for anybody: nobody is Me there. */
export const calledName = (value: string): string =>
  targetNameFromValue(value) || (value ? "Unknown player" : "Nobody");

/** Some mods leave out the slot. Without a name, whoever stands there may be a newcomer in another one's place. */
export function isSamePlayer(one: string, other: string): boolean {
  if (one === other) return true;
  const [name, otherName] = [one, other].map((value) => targetNameFromValue(value).toLowerCase());
  const [slot, otherSlot] = [one, other].map(targetIndexFromValue);
  return Boolean(name) && name === otherName && (!slot || !otherSlot || slot === otherSlot);
}

/** He has taken the place of the other one. */
export const isInSlotOf = (one: string, other: string): boolean =>
  targetIndexFromValue(other) !== "" && targetIndexFromValue(one) === targetIndexFromValue(other);

/** Whoever clicks sooner, once another player has been named, has not seen that yet. */
export const SEEN_MS = 1500;

export const justNamed = (player: string): string =>
  `${calledName(player)} has just been named. Nothing was sent: look, then try again.`;

/** Says to nobody who it is. */
export const UNSURE =
  "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";
