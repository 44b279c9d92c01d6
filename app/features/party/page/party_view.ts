/** Draws the party wherever the page offers a choice of players, and says whom commands will reach. */

import { markChosen } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { isUnfolded } from "../../../page/controls/unfolded_lists.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { playerValue, resolveTargetValue } from "../../../shared/player_value.ts";
import { type Member, memberOf } from "./members.ts";
import { partyState } from "./party_state.ts";
import { labelOfTarget, ME, playerLabel } from "./player_target.ts";
import { boostSummary, namedPlayerLabel, partySummary, type Summary } from "./scopes.ts";
import { currentSpawnAnchor, spawnAnchorLabel } from "./spawn_anchor.ts";

const { targetSummary, devTargetSummary } = elementGroup({ targetSummary: "p", devTargetSummary: "p" });

export function drawParty(): void {
  drawPlayerSelects();
  updateTargetSummaries();
}

/** Whom the lists have that don't follow the named player. */
const ownChoices = new WeakMap<HTMLSelectElement, Member>();

/** Whom the list shows now stays chosen there, whoever is named elsewhere, and also when he is away for a while. */
export function keepChoice(select: HTMLSelectElement): void {
  if (select.value) ownChoices.set(select, memberOf(select.value));
}

/** The player has chosen there: nobody, say, and then it follows the named player again. */
export function takeChoice(select: HTMLSelectElement): void {
  ownChoices.delete(select);
  keepChoice(select);
}

/** Otherwise it follows the named player. */
export const hasOwnChoice = (select: HTMLSelectElement): boolean => ownChoices.has(select);

/** As if the user had chosen him there, unless he has chosen somebody. He may join the party later. */
export function suggestPlayer(select: HTMLSelectElement, name: string): void {
  if (hasOwnChoice(select)) return;
  ownChoices.set(select, memberOf(name));
  drawParty();
}

/** True for a choice of its own that the list can't show: he is not in the party now. */
export const isChoiceAway = (select: HTMLSelectElement): boolean => !select.value && ownChoices.has(select);

function drawPlayerSelects(): void {
  partyState.playerSelectSyncPending = false;
  const { players, pendingTargetValue, selectedTarget } = partyState;
  const named = resolveTargetValue(pendingTargetValue || selectedTarget, players);
  for (const select of document.querySelectorAll<HTMLSelectElement>("select[data-player-select]")) {
    drawPlayerSelect(select, ownChoices.get(select)?.value ?? named);
  }
}

function drawPlayerSelect(select: HTMLSelectElement, chosen: string): void {
  const { players } = partyState;
  const rowOf = (player: RosterPlayer) => {
    const text = playerLabel(player, partyState);
    return { value: playerValue(player), text, isOurs: text === ME };
  };
  // What the user is choosing right now stands; the next status tries again.
  const value = (isUnfolded(select) && resolveTargetValue(select.value, players)) || chosen;
  if (value !== chosen) partyState.playerSelectSyncPending = true;
  setRows(select, [
    { value: "", text: players.length ? "Choose player" : "No players loaded" },
    ...players.map(rowOf),
  ]);
  if (select.value !== value) select.value = value;
}

/** What became of the user's last pick, until it has come true. */
export function pickSummary(): Summary | null {
  const { targetProblem, pendingTargetValue, scopedRunActive } = partyState;
  if (targetProblem) return { text: targetProblem, kind: "bad" };
  // A run over several players names one after the other; that is told where the run is.
  if (!pendingTargetValue || scopedRunActive) return null;
  return { text: `Setting target ${labelOfTarget(pendingTargetValue, partyState)}...`, kind: "" };
}

const tell = (line: HTMLElement, { text, kind }: Summary): void => setLine(line, text, kind);

export function updateTargetSummaries(): void {
  const { publicBoostScope, boostTargetScope, selectedTarget } = partyState;
  const spawnNear = spawnAnchorLabel(currentSpawnAnchor());
  tell(targetSummary, boostSummary(publicBoostScope, partyState, spawnNear));
  markChosen("data-boost-scope", publicBoostScope);

  const pick = pickSummary();
  tell(devTargetSummary, pick ?? partySummary(boostTargetScope, partyState));
  markChosen("data-dev-scope", boostTargetScope);

  const named: Summary = {
    text: `Named player: ${namedPlayerLabel(partyState)}`,
    kind: selectedTarget ? "ok" : "",
  };
  tellNamedPlayer(pick ?? named);
  window.dispatchEvent(new Event("zorv-targets-changed"));
}

/** In every place that offers the choice. */
function tellNamedPlayer(summary: Summary): void {
  for (const line of document.querySelectorAll<HTMLElement>("[data-named-player]")) tell(line, summary);
}

/** Why nothing could be done for the named player; stands until something changes. */
export function tellTargetProblem(text: string): void {
  const problem: Summary = { text, kind: "warning" };
  tell(devTargetSummary, problem);
  tellNamedPlayer(problem);
}
