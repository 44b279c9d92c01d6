/** Who is who in the party is decided here alone, once a status. Choices, and commands that wait, hold a member. */

import {
  namesakesOf,
  type PartyMember,
  playerNameKey,
  resolveTargetValue,
  targetIndexFromValue,
  targetNameFromValue,
} from "../../../shared/player_value.ts";
import { partyState } from "./party_state.ts";

/** One player, whichever slot he has by now. */
export interface Member {
  /** How the game calls him now, as "1|Bob"; empty while he is away, and once nobody can tell who he is. */
  value: string;
  /** How it has last called him. */
  last: string;
}

/** The last party that had anybody in it: while a map loads, there is none. */
let party: readonly PartyMember[] = [];
/** Whom anybody has meant. */
let known: readonly Member[] = [];

/** He need not have come yet. */
export function memberOf(value: string): Member {
  const last = resolveTargetValue(value, party) || value;
  const member = known.find((member) => member.last === last);
  if (member) return member;
  const added = { value: resolveTargetValue(value, partyState.players), last };
  known = [...known, added];
  return added;
}

/** With each status. */
export function meetParty(players: typeof partyState.players): void {
  partyState.players = players;
  for (const member of known) member.value = players.length ? findAgain(member.last, players) : "";
  if (!players.length) return;
  // Whoever had his name for himself is known again when he comes back.
  known = known.filter(({ value, last }) => value || hasOwnName(last));
  for (const member of known) member.last = member.value || member.last;
  party = players;
}

/** Whether he is the one whom the game has named. It may know more of him by now than its last status has told. */
export const isNamedAs = ({ last }: Member, told: string): boolean =>
  told === last ||
  findAgain(last, [{ index: targetIndexFromValue(told), name: targetNameFromValue(told) }]) !== "";

/** Whoever has left has none. */
export const slotsOf = (members: readonly Member[]): number[] =>
  members.flatMap(({ value }) => targetIndexFromValue(value) || []).map(Number);

const slotsNamed = (value: string, players: readonly PartyMember[]): unknown[] =>
  namesakesOf(playerNameKey(targetNameFromValue(value)), players).map(({ index }) => index);

const hasOwnName = (value: string): boolean =>
  targetNameFromValue(value) !== "" && slotsNamed(value, party).length < 2;

/** The one whom the last party had as `last`; empty where nobody is surely he. */
function findAgain(last: string, players: readonly PartyMember[]): string {
  const found = resolveTargetValue(last, players);
  if (hasOwnName(last)) return found;
  // Until his name has come, only his slot tells who he is. It comes with nobody's who was there beside him.
  if (!targetNameFromValue(last)) {
    return resolveTargetValue(`|${targetNameFromValue(found)}`, party) ? "" : found;
  }
  // Of several with one name, each is surely the same only while all of them have kept their slots.
  return String(slotsNamed(last, players)) === String(slotsNamed(last, party)) ? found : "";
}
