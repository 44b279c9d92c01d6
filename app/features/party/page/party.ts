import { html, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { bridgeAction } from "../../../page/bridge_action.ts";
import { elementGroup } from "../../../page/elements.ts";
import { setLine } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage } from "../../../page/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { bridgeStatus } from "../../../page/status.ts";
import type { StatusView } from "../../../page/status_views.ts";
import type { BridgeStatus, RosterPlayer } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordsOf } from "../../../shared/loose_values.ts";

const SET_TARGET_MS = 10_000;

const { offlineHelp, partyRoster, partyList, targetSummary } = elementGroup({
  offlineHelp: "div",
  partyRoster: "div",
  partyList: "ul",
  targetSummary: "p",
});

const partyState = stateSlice({
  players: [] as RosterPlayer[],
  hostPlayerIndex: null as number | null,
  /** The player whom the game's commands for one player reach. */
  selectedTarget: "",
  /** The player whom the game is being told to name. */
  pendingTargetValue: "",
});

const playerValue = ({ index, name }: RosterPlayer): string => `${index}|${name}`;

const nameOf = (value: string): string => value.slice(value.indexOf("|") + 1);

const partOf = ({ players, host_player_index, selected_player, selected_player_index }: BridgeStatus) => ({
  players: recordsOf(players),
  host: host_player_index ?? null,
  selected: selected_player ? `${selected_player_index ?? ""}|${selected_player}` : "",
});

export const party: StatusView = {
  name: "party",
  part: partOf,
  show(status) {
    const { players, host, selected } = partOf(status);
    if (selected !== partyState.selectedTarget) tellNamed(selected);
    Object.assign(partyState, { players, hostPlayerIndex: host, selectedTarget: selected });
    showConnected(true);
    drawRoster();
  },
  clear() {
    Object.assign(partyState, { players: [], selectedTarget: "", pendingTargetValue: "" });
    setLine(targetSummary, "");
    showConnected(false);
  },
};

const tellNamed = (value: string): void =>
  setLine(targetSummary, value && `Named player: ${nameOf(value)}`, "ok");

function showConnected(connected: boolean): void {
  offlineHelp.hidden = connected;
  partyRoster.hidden = !connected;
}

function drawRoster(): void {
  const { players, hostPlayerIndex, selectedTarget, pendingTargetValue } = partyState;
  const row = (player: RosterPlayer) => {
    const value = playerValue(player);
    return html`<li>
      <span class="name">${player.name}</span>
      ${player.index === hostPlayerIndex ? html`<span class="tag">Host</span>` : ""}
      ${
        value === selectedTarget
          ? html`<span class="tag chosen push" tabindex="-1">Named player</span>`
          : html`<button
              class="push"
              value=${value}
              aria-label="Make named player: ${player.name}"
              ?disabled=${pendingTargetValue !== ""}
            >Make named player</button>`
      }
    </li>`;
  };
  // Each row stays with its player: a focused button must not come to mean another one when somebody leaves.
  const rows = repeat(players, playerValue, row);
  render(players.length ? rows : html`<li class="quiet">Nobody is in a session yet.</li>`, partyList);
}

async function setTarget(value: string): Promise<void> {
  partyState.pendingTargetValue = value;
  drawRoster();
  setLine(targetSummary, `Setting target ${nameOf(value)}...`, "warning");
  try {
    const result = await bridgeAction("set_target_player", { target_player: value }, SET_TARGET_MS);
    // One that waits in the game's queue is told by the status, once it is true.
    if (result.data.queued) setLine(targetSummary, resultMessage(result), "warning");
    else if (actionSucceeded(result)) tellNamed(value);
    else setLine(targetSummary, resultMessage(result), "bad");
  } catch (error) {
    setLine(targetSummary, messageOf(error), "bad");
  }
  partyState.pendingTargetValue = "";
  await bridgeStatus({ quiet: true });
  drawRoster();
  restoreFocus(value);
}

/** The button lost it when it was disabled, and may be a label by now. A user who has moved on stays there. */
function restoreFocus(value: string): void {
  if (document.activeElement !== document.body) return;
  const row = partyState.players.findIndex((player) => playerValue(player) === value);
  partyList.children[row]?.querySelector<HTMLElement>(".push")?.focus({ preventScroll: true });
}

export function wireParty(): void {
  partyList.addEventListener("click", ({ target }) => {
    if (target instanceof HTMLButtonElement) void setTarget(target.value);
  });
}
