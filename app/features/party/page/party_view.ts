/** Draws the party wherever the page offers a choice of players, and says whom commands will reach. */

import { elementGroup } from "../../../page/elements.ts";
import { type Kind, setLine } from "../../../page/lines.ts";
import { setRows } from "../../../page/list_rows.ts";
import { partyState } from "./party_state.ts";
import { playerLabel, playerValue, resolveTargetValue } from "./player_target.ts";
import { boostSummary, namedPlayerLabel, partySummary, type Scope, type Summary } from "./scopes.ts";
import { currentSpawnAnchor, spawnAnchorLabel } from "./spawn_anchor.ts";

const { targetSummary, devTargetSummary } = elementGroup({ targetSummary: "p", devTargetSummary: "p" });

export function drawParty(): void {
  drawPlayerSelects();
  updateTargetSummaries();
}

function drawPlayerSelects(): void {
  partyState.playerSelectSyncPending = false;
  const named = resolveTargetValue(
    partyState.pendingTargetValue || partyState.selectedTarget,
    partyState.players,
  );
  for (const select of document.querySelectorAll<HTMLSelectElement>("select[data-player-select]")) {
    drawPlayerSelect(select, named);
  }
}

function drawPlayerSelect(select: HTMLSelectElement, named: string): void {
  const { players } = partyState;
  const isOpen = select === document.activeElement;
  // What the user is choosing right now stands; the next status tries again.
  const value = (isOpen && resolveTargetValue(select.value, players)) || named;
  if (value !== named) partyState.playerSelectSyncPending = true;
  setRows(select, [
    { value: "", text: players.length ? "Choose player" : "No players loaded" },
    ...players.map((player) => ({ value: playerValue(player), text: playerLabel(player) })),
  ]);
  if (select.value !== value) select.value = value;
}

/** What became of the user's last pick, until it has come true. */
function pickLine(): [text: string, kind: Kind] | null {
  const { targetProblem, pendingTargetValue, scopedRunActive } = partyState;
  if (targetProblem) return [targetProblem, "bad"];
  // A run over several players names one after the other; that is told where the run is.
  if (!pendingTargetValue || scopedRunActive) return null;
  return [`Setting target ${pendingTargetValue}...`, "warning"];
}

const lineOf = ({ text, kind }: Summary): [string, Kind] => [text, kind];

export function updateTargetSummaries(): void {
  const { publicBoostScope, boostTargetScope, selectedTarget } = partyState;
  const spawnNear = spawnAnchorLabel(currentSpawnAnchor());
  setLine(targetSummary, ...lineOf(boostSummary(publicBoostScope, partyState, spawnNear)));
  markScope("boostScope", publicBoostScope);

  const pick = pickLine();
  setLine(devTargetSummary, ...(pick ?? lineOf(partySummary(boostTargetScope, partyState))));
  markScope("devScope", boostTargetScope);

  tellNamedPlayer(
    ...(pick ?? [`Named player: ${namedPlayerLabel(partyState)}`, selectedTarget ? "ok" : "warning"]),
  );
  window.dispatchEvent(new Event("zorv-targets-changed"));
}

/** In every place that offers the choice. */
function tellNamedPlayer(text: string, kind: Kind): void {
  for (const line of document.querySelectorAll<HTMLElement>("[data-named-player]")) setLine(line, text, kind);
}

/** Why nothing could be done for the named player; stands until something changes. */
export function tellTargetProblem(problem: string): void {
  setLine(devTargetSummary, problem, "warning");
  tellNamedPlayer(problem, "warning");
}

function markScope(family: "boostScope" | "devScope", scope: Scope): void {
  const attribute = family === "boostScope" ? "data-boost-scope" : "data-dev-scope";
  for (const button of document.querySelectorAll<HTMLElement>(`[${attribute}]`)) {
    const isChosen = button.dataset[family] === scope;
    button.classList.toggle("active", isChosen);
    button.ariaPressed = String(isChosen);
  }
}
