import { offerPin } from "../../../page/actions/pins.ts";
import { onClick } from "../../../page/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { StatusView } from "../../../page/status_views.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { numberOf, recordsOf } from "../../../shared/loose_values.ts";
import {
  firstPlayerTarget,
  kickNamedPlayer,
  setBoostTargetScope,
  setPublicBoostScope,
  setTarget,
} from "./named_player.ts";
import { isNaming, partyState } from "./party_state.ts";
import { drawParty, keepChoice, updateTargetSummaries } from "./party_view.ts";
import { resolveTargetValue, targetValueFromParts } from "./player_target.ts";
import { boostSpawnAnchor, currentSpawnAnchor, setSpawnAnchor, showSpawnAnchor } from "./spawn_anchor.ts";

const { offlineHelp, targetSelect } = elementGroup({ offlineHelp: "div", targetSelect: "select" });

export const partyView: StatusView = {
  name: "party",
  part: ({ players, host_player_index, selected_player, selected_player_index }) => [
    players,
    host_player_index,
    selected_player,
    selected_player_index,
  ],
  isBehind: () => partyState.playerSelectSyncPending,
  show(status) {
    offlineHelp.hidden = true;
    takeParty(status);
    drawParty();
  },
  clear() {
    offlineHelp.hidden = false;
    Object.assign(partyState, { players: [], selectedTarget: "", pendingTargetValue: "" });
    drawParty();
  },
};

/** Drawn with each status: after a refused choice, the same status is news. */
export const spawnAnchorView: StatusView = {
  name: "spawnAnchor",
  show({ spawn_anchor }) {
    const shown = currentSpawnAnchor();
    if (spawn_anchor) showSpawnAnchor(spawn_anchor);
    if (currentSpawnAnchor() !== shown) updateTargetSummaries();
  },
};

/** The game's word holds, but for a pick that it has not heard of yet. */
function takeParty(status: BridgeStatus): void {
  partyState.players = recordsOf(status.players);
  if ("host_player_index" in status) {
    partyState.hostPlayerIndex = numberOf(status.host_player_index) ?? null;
  }
  const { players } = partyState;
  const selected = targetValueFromParts(status.selected_player_index, status.selected_player);
  if (selected && !isNaming()) {
    const unconfirmed = partyState.unconfirmedTargetValue;
    if (unconfirmed && resolveTargetValue(unconfirmed, players) === selected) {
      Object.assign(partyState, { unconfirmedTargetValue: "", targetProblem: "" });
    }
    if (!partyState.unconfirmedTargetValue) partyState.selectedTarget = selected;
  }
  const named = resolveTargetValue(partyState.selectedTarget, players);
  if (named || !isNaming() || !players.length) partyState.selectedTarget = named;
}

/** In any list with `data-player-select`: "own" ones choose for themselves, the others name him for the whole page. */
function choosePlayer(list: EventTarget | null): void {
  if (!(list instanceof HTMLSelectElement)) return;
  const { playerSelect } = list.dataset;
  if (playerSelect === "own") keepChoice(list);
  else if (playerSelect !== undefined) {
    void setTarget(list.value, { keepBoostScope: playerSelect === "keep-scope" });
  }
}

export function wireParty(): void {
  onClick("[data-boost-scope]", async ({ dataset }) => {
    const scope = dataset.boostScope ?? "";
    setPublicBoostScope(scope);
    if (scope === "selected" && targetSelect.value) await setTarget(targetSelect.value);
  });
  onClick("[data-dev-scope]", ({ dataset }) => setBoostTargetScope(dataset.devScope ?? ""));
  onClick("#firstTargetBtn, #devFirstTargetBtn", firstPlayerTarget);
  onClick("#kickTargetBtn, #devKickTargetBtn", kickNamedPlayer);
  offerPin("#kickTargetBtn, #devKickTargetBtn", { action: "kick_player" });
  targetSelect.addEventListener("change", () => {
    if (targetSelect.value) setPublicBoostScope("selected");
  });
  document.addEventListener("change", ({ target }) => choosePlayer(target), { capture: true });
  boostSpawnAnchor.addEventListener("change", async () => {
    await setSpawnAnchor(boostSpawnAnchor.value);
    updateTargetSummaries();
  });
  updateTargetSummaries();
}
