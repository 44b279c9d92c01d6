/** What the players of the party are called on the page, and how they are found again in later parties. */

import { oneLine } from "../../../shared/one_line.ts";
import {
  calledName,
  hasIndex,
  nameOf,
  namesakesOf,
  type PartyMember,
  playerNameKey,
  playerValue,
  resolveTargetValue,
  targetIndexFromValue,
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

/**
 * Where he stands in a later party, as far as name and slot tell. Whoever had no name yet may have got one by now, but not
 * that of somebody who was there beside him.
 */
function findLater(value: string, players: readonly PartyMember[], later: readonly PartyMember[]): string {
  const found = resolveTargetValue(value, later);
  const isOther =
    !targetNameFromValue(value) && resolveTargetValue(`|${targetNameFromValue(found)}`, players) !== "";
  return isOther ? "" : found;
}

/** Finds a player again in later parties. Of two with one name, only who has kept his slot is surely the same. */
export function followPlayer(value: string, players: readonly PartyMember[]) {
  const name = playerNameKey(targetNameFromValue(value));
  const isOnly = namesakesOf(name, players).length < 2;
  return (later: readonly PartyMember[]): string => {
    const found = findLater(value, players, later);
    return isOnly || found === value ? found : "";
  };
}

/**
 * The same for the one whom the user has chosen, in whose place nobody else will do. Of several with his name, and
 * without one, he is surely the same only while all of them have kept their slots.
 */
export function followChosen(value: string, players: readonly PartyMember[]) {
  const name = playerNameKey(targetNameFromValue(value));
  const slotsIn = (party: readonly PartyMember[]) => namesakesOf(name, party).map(({ index }) => index);
  const slots = slotsIn(players);
  const isOnly = name !== "" && slots.length < 2;
  return (later: readonly PartyMember[]): string => {
    const found = resolveTargetValue(value, later);
    return isOnly || (found === value && String(slotsIn(later)) === String(slots)) ? found : "";
  };
}

/** Whom no party has. */
export const SOMEBODY_GONE = "|";

/** A choice that stands from one party to the next: as he is there, or as he was as long as he is away. */
export function followChoice(
  value: string,
  before: readonly PartyMember[],
  now: readonly PartyMember[],
): string {
  const found = findLater(value, before, now);
  // Until his name has come, he is known by his slot alone: once he has left, that is another one's.
  if (!targetNameFromValue(value)) return value && (found || SOMEBODY_GONE);
  if (!found) return value;
  return followChosen(value, before)(now) || SOMEBODY_GONE;
}

/** The same for the slots of several; who has left has none. */
export function followSlots(followed: readonly PartyMember[], players: readonly PartyMember[]) {
  const found = followed.map((player) => followPlayer(playerValue(player), players));
  return (later: readonly PartyMember[]): number[] => [
    ...new Set(
      found
        .map((find) => targetIndexFromValue(find(later)))
        .filter(Boolean)
        .map(Number),
    ),
  ];
}
