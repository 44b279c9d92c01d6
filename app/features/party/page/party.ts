import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { numberOf, recordsOf } from "../../../shared/loose_values.ts";
import {
  calledName,
  resolveTargetValue,
  SEEN_MS,
  selectedTargetFromStatus,
  targetNameFromValue,
} from "../../../shared/player_value.ts";
import { wireRunOutput } from "./boost_output.ts";
import {
  namedBoostTargetProblem,
  setBoostTargetScope,
  setPublicBoostScope,
  setTarget,
  targetFirstPlayer,
  tellGame,
} from "./chosen_player.ts";
import { meetParty, memberOf } from "./members.ts";
import { giveBackAfterTurns } from "./name_player.ts";
import { partyState } from "./party_state.ts";
import { drawParty, takeChoice, updateTargetSummaries } from "./party_view.ts";
import { ME } from "./player_target.ts";
import { preferChoiceOf, wireReceivers } from "./receiver_choice.ts";
import { toNamedPlayer } from "./routes.ts";
import { namedPlayerLabel } from "./scopes.ts";
import { boostSpawnAnchor, currentSpawnAnchor, setSpawnAnchor, takeSpawnAnchor } from "./spawn_anchor.ts";
import { boostNamed } from "./target_pickers.ts";

const KICK_MS = 15_000;

const { offlineHelp, targetSelect } = elementGroup({ offlineHelp: "div", targetSelect: "select" });

export const partyView: StatusView = {
  name: "party",
  // What the user has named since is a part of it: the same status may now confirm him.
  part: ({ players, host_player_index, selected_player, selected_player_index }) => [
    players,
    host_player_index,
    selected_player,
    selected_player_index,
    partyState.selectedTarget,
    partyState.unconfirmedTargetValue,
    partyState.isPickOpen,
  ],
  isBehind: () => partyState.playerSelectSyncPending,
  show(status) {
    offlineHelp.hidden = true;
    takeParty(status);
    drawParty();
  },
  clear() {
    offlineHelp.hidden = false;
    meetParty([]);
    Object.assign(partyState, { pendingTargetValue: "", selectedTarget: "" });
    drawParty();
  },
};

/** The game may have been silent when it was to name him again, or the page was loaded anew before. */
export const namedView: StatusView = {
  name: "namedPlayer",
  show: ({ is_borrowed }) => is_borrowed && giveBackAfterTurns(),
};

/** Drawn with each status: after a refused choice, the same status is news. */
export const spawnAnchorView: StatusView = {
  name: "spawnAnchor",
  show(status) {
    const shown = currentSpawnAnchor();
    takeSpawnAnchor(status);
    if (currentSpawnAnchor() !== shown) updateTargetSummaries();
  },
};

/** The game's word holds, but for a pick that it has not heard of yet. */
function takeParty(status: BridgeStatus): void {
  const { selectedTarget } = partyState;
  const named = memberOf(selectedTarget);
  meetParty(recordsOf(status.players));
  if ("host_player_index" in status) {
    partyState.hostPlayerIndex = numberOf(status.host_player_index) ?? null;
  }
  partyState.selectedTarget = named.value;
  const told = resolveTargetValue(selectedTargetFromStatus(status), partyState.players);
  // The game may now name one who only has his name, and whom nobody has chosen.
  const isAnother = selectedTarget && !named.value && told;
  if (isAnother && targetNameFromValue(told) === targetNameFromValue(selectedTarget)) void tellGame("");
  if (!partyState.isPickOpen) takeNamedPlayer(told);
  partyState.lastTarget = partyState.selectedTarget || partyState.lastTarget;
}

function takeNamedPlayer(selected: string): void {
  const { players, unconfirmedTargetValue: unconfirmed } = partyState;
  if (!selected) return;
  if (unconfirmed && resolveTargetValue(unconfirmed, players) !== selected) return;
  const before = targetNameFromValue(partyState.selectedTarget || partyState.lastTarget);
  if (before && before !== targetNameFromValue(selected)) takeOver(selected);
  Object.assign(partyState, {
    selectedTarget: selected,
    unconfirmedTargetValue: "",
    targetProblem: "",
  });
}

/** Whoever was named last is right, but the user may be about to click for the one before. */
function takeOver(named: string): void {
  partyState.takenOverAt = performance.now();
  appendActivity(`${calledName(named)} was named on a phone or in the game.`);
  for (const line of document.querySelectorAll(".whom")) {
    line.animate([{ opacity: 0.2 }, { opacity: 1 }], { duration: SEEN_MS / 3, iterations: 3 });
  }
}

/** In any list with `data-player-select`: "own" ones choose for themselves, the others name him for the whole page. */
function choosePlayer(list: EventTarget | null): void {
  if (!(list instanceof HTMLSelectElement)) return;
  const { playerSelect } = list.dataset;
  if (playerSelect === "own") {
    takeChoice(list);
    preferChoiceOf(list);
  } else if (playerSelect !== undefined) {
    void setTarget(list.value);
  }
}

/** Whoever picks the one that the list shows already means him as well: all that the browser tells of it is a click. */
function chooseShownPlayer({ target, detail }: MouseEvent): void {
  const isPick = detail === 0 && target instanceof HTMLSelectElement && target.value;
  if (isPick && target.dataset.playerSelect === "own") choosePlayer(target);
}

const kickProblem = (): string =>
  namedBoostTargetProblem() ||
  (namedPlayerLabel(partyState) === ME ? "You can't throw yourself out. Choose another player." : "");

async function kickNamedPlayer(button: HTMLElement): Promise<void> {
  await pressCommand(button, {
    action: "kick_player",
    waitMs: KICK_MS,
    problem: kickProblem,
    route: toNamedPlayer,
  });
  await bridgeStatus({ quiet: true });
}

export function wireParty(): void {
  wireRunOutput();
  wireReceivers();
  onClick("[data-boost-scope]", async ({ dataset }) => {
    const scope = dataset.boostScope ?? "";
    setPublicBoostScope(scope);
    if (scope === "selected" && targetSelect.value) await setTarget(targetSelect.value);
  });
  onClick("[data-dev-scope]", ({ dataset }) => setBoostTargetScope(dataset.devScope ?? ""));
  onClick("#firstTargetBtn, #devFirstTargetBtn", targetFirstPlayer);
  onPress("#kickTargetBtn, #devKickTargetBtn", once(kickNamedPlayer));
  offerPin("#kickTargetBtn, #devKickTargetBtn", { action: "kick_player" });
  targetSelect.addEventListener("change", () => boostNamed(targetSelect.value));
  document.addEventListener("change", ({ target }) => choosePlayer(target), { capture: true });
  document.addEventListener("click", chooseShownPlayer);
  boostSpawnAnchor.addEventListener("change", async () => {
    await setSpawnAnchor(boostSpawnAnchor.value);
    updateTargetSummaries();
  });
  updateTargetSummaries();
}
