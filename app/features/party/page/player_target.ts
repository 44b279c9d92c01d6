/** What the players of the party are called on the page. */

import { oneLine } from "../../../shared/one_line.ts";
import {
  calledName,
  hasIndex,
  nameOf,
  namesakesOf,
  type PartyMember,
  playerNameKey,
  playerValue,
  targetNameFromValue,
} from "../../../shared/player_value.ts";

/** Who is there, and whose game it is. */
export interface Roster {
  players: readonly PartyMember[];
  /** Null while the game has not said who it is. */
  hostPlayerIndex: number | null;
}

/** One's own character, on every page. */
export const ME = "Me";

/** Where the game gives a name alone, it has to be his only. Whoever is joining may have no slot yet. */
export function isOwn({ index, name }: PartyMember, { players, hostPlayerIndex }: Roster): boolean {
  if (hostPlayerIndex === null) return false;
  const [player, ...others] = hasIndex(index) ? [{ index }] : namesakesOf(playerNameKey(name), players);
  return others.length === 0 && hasIndex(player?.index) && Number(player?.index) === hostPlayerIndex;
}

/** One's own character, or a name; where that leaves open who is meant, the slot says it. */
export function playerLabel(player: PartyMember, party: Roster): string {
  if (isOwn(player, party)) return ME;
  const { index, name } = player;
  const look = lookOf(name);
  const called = look ? nameOf(name) : "Unknown player";
  const alike = party.players.filter((other) => lookOf(other.name) === look);
  const isClear = look !== lookOf(ME) && alike.length < 2;
  return isClear || !hasIndex(index) ? called : `${called} (${index})`;
}

/** As in the party, else as he was named. */
export const labelOfTarget = (value: string, party: Roster): string => {
  const name = targetNameFromValue(value);
  const player = party.players.find((player) => playerValue(player) === value) ?? (name && { name });
  return player ? playerLabel(player, party) : value ? calledName(value) : "none";
};

/** Names that only signs tell apart which nobody sees, or two ways to write an accent, look the same. */
function lookOf(name: unknown): string {
  const composed = nameOf(name).normalize();
  return oneLine(composed.replace(/\p{DI}/gu, "")).toLowerCase();
}

export const hasNamesake = (value: string, players: readonly PartyMember[]): boolean =>
  namesakesOf(playerNameKey(targetNameFromValue(value)), players).length > 1;
