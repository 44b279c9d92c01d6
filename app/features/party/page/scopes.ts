/** Whom a command reaches: the host alone, the named player, everybody, or everybody else. */

import type { Kind } from "../../../page/controls/lines.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { playerValue } from "../../../shared/player_value.ts";
import { isOwn, labelOfTarget, ME, playerLabel, type Roster } from "./player_target.ts";

export type Scope = "local" | "selected" | "all" | "nonhost";

const LABELS: Readonly<Record<Scope, string>> = {
  local: ME,
  selected: "Named player",
  all: "All players",
  nonhost: "Other players",
};

/** Any other text means the host alone. */
export function boostScopeOf(text: string): Scope {
  const scope = text.toLowerCase();
  return scope === "all" || scope === "nonhost" || scope === "selected" ? scope : "local";
}

/** Party actions are never for oneself: any other text means the named player. */
export const partyScopeOf = (text: string): Scope => {
  const scope = boostScopeOf(text);
  return scope === "local" ? "selected" : scope;
};

export const scopeLabel = (scope: Scope): string => LABELS[scope];

export interface Party extends Roster {
  players: readonly RosterPlayer[];
  selectedTarget: string;
}

export const hostPlayerFromList = (party: Party): RosterPlayer | undefined =>
  party.players.find((player) => isOwn(player, party)) ?? party.players[0];

export function playersForScope(scope: Scope, party: Party): readonly RosterPlayer[] {
  const { players, hostPlayerIndex, selectedTarget } = party;
  switch (scope) {
    case "all":
      return players;
    case "nonhost":
      return hostPlayerIndex === null ? players.slice(1) : players.filter((player) => !isOwn(player, party));
    case "local":
      return [hostPlayerFromList(party)].filter((player) => player !== undefined);
    case "selected":
      return players.filter((player) => playerValue(player) === selectedTarget).slice(0, 1);
  }
}

export const NO_GUESTS = "There are no guests.";

/** There is a party, with nobody else in it. */
export const isAlone = (party: Party): boolean =>
  party.players.length > 0 && !playersForScope("nonhost", party).length;

export interface Summary {
  text: string;
  kind: Kind;
}

export const namedPlayerLabel = (party: Party): string => labelOfTarget(party.selectedTarget, party);

/** What follows the scope's name, for either kind of scope. */
function describe(scope: Scope, party: Party): Summary & { note: string } {
  const { players, hostPlayerIndex, selectedTarget } = party;
  if (scope === "selected") {
    return { text: ` | ${namedPlayerLabel(party)}`, kind: selectedTarget ? "ok" : "warning", note: "" };
  }
  if (scope === "local") {
    // While the game has not said who that is, its first player is taken for him.
    const [first] = hostPlayerIndex === null ? players : [];
    return { text: first ? ` | ${playerLabel(first, party)}` : "", kind: "ok", note: "" };
  }
  const { length } = playersForScope(scope, party);
  const isGuess = scope === "nonhost" && hostPlayerIndex === null;
  return {
    text: ` (${length} ${length === 1 ? "player" : "players"})`,
    kind: length ? "ok" : "warning",
    note: isGuess ? " | host index unknown — using players after first as non-host fallback" : "",
  };
}

export function boostSummary(scope: Scope, party: Party, spawnNear: string): Summary {
  const { text, note, kind } = describe(scope, party);
  return { text: `Boost scope: ${scopeLabel(scope)}${text}${note} | spawn near: ${spawnNear}`, kind };
}

export function partySummary(scope: Scope, party: Party): Summary {
  const { text, note, kind } = describe(scope, party);
  const named = party.players.some((player) => playerValue(player) === party.selectedTarget);
  const dropdown = scope !== "selected" && named ? ` | dropdown: ${namedPlayerLabel(party)}` : "";
  return { text: `Party action target: ${scopeLabel(scope)}${text}${dropdown}${note}`, kind };
}
