/** The lobby as it is seen from across the room: how it stands, who is there and what each of them gets. */

import { html, render } from "lit-html";
import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { isStatusLate, readStatusAfterLag } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { giftsOf, guestsLine, hostLine, lootLine } from "./describe_choice.ts";
import { backgroundParts, shiftLine } from "./describe_lobby.ts";
import { showRunning, takeOverRun } from "./draft.ts";
import type { Loose } from "./fields.ts";
import { afkForm, readForm } from "./form.ts";
import { drawGuests, drawHistory, drawJoins } from "./guests_view.ts";
import { isLocked, isRunning, lobbyState } from "./lobby_state.ts";

export const lobbyEls = elementGroup({
  afkLobby: "div",
  afkState: "div",
  afkStart: "button",
  afkStop: "button",
  afkTestHost: "button",
});
const els = elementGroup({
  afkTitle: "h2",
  afkShiftStatus: "p",
  afkStatus: "p",
  afkGiven: "ul",
  afkBackgroundStatus: "p",
  afkSettings: "details",
  afkShiftFold: "details",
  afkPast: "div",
  afkGives: "div",
  afkLootSummary: "span",
  afkGuestsSummary: "span",
  afkHostSummary: "span",
});

function drawGifts(): void {
  const gifts = giftsOf(readForm());
  const row = ({ label, amount }: (typeof gifts)[number]) =>
    html`<li><span>${label}</span> <b>${amount}</b></li>`;
  render(gifts.map(row), els.afkGiven);
}

/** What each fold holds, in its line. */
export function drawChoice(): void {
  const chosen = readForm();
  setLine(els.afkLootSummary, lootLine(chosen));
  setLine(els.afkGuestsSummary, guestsLine(chosen));
  setLine(els.afkHostSummary, hostLine(chosen));
}

const NO_LOBBY: Loose = {};

export function drawControls(): void {
  const { afkLobby: lobby, afkIsBusy } = lobbyState;
  const { afkStart, afkStop, afkTestHost } = lobbyEls;
  afkForm.disabled = isLocked();
  afkStart.disabled = !lobby || isLocked();
  afkStart.hidden = isRunning();
  afkTestHost.disabled = lobby?.host_test_supported !== true;
  // God Mode may have to be given back after the lobby has ended.
  afkStop.hidden = !isRunning() && lobby?.god_mode_restore_pending !== true;
  afkStop.disabled = afkIsBusy;
}

/** The form shows what runs. Once the game has gone, the player may change it: then it is his own again. */
function followRun(): void {
  const { afkLobby: lobby } = lobbyState;
  if (!isRunning()) takeOverRun();
  else if (isRecord(lobby?.config)) showRunning(lobby.config);
}

let wasRunning = false;

/** Whoever watches the lobby does not want its settings; whoever prepares it wants nothing else. */
function drawSettings(): void {
  if (isRunning() === wasRunning) return;
  wasRunning = isRunning();
  // Whoever has sent a command has its answer to read: somebody else may have opened the lobby.
  if (!lobbyState.afkIsBusy) forgetAnswersIn(lobbyEls.afkState);
  // Whatever was on its way has been done, also where the game's answer to it is still to come.
  lobbyState.afkIsBusy = false;
  els.afkSettings.open = !wasRunning;
  (wasRunning ? els.afkGives : els.afkPast).append(els.afkShiftFold);
}

/** A look at them while the lobby runs. */
export function toggleSettings(): void {
  els.afkSettings.open = !els.afkSettings.open;
  if (els.afkSettings.open) els.afkSettings.scrollIntoView({ block: "nearest" });
}

function titleOf(lobby: Loose | null): string {
  if (!lobby) return "Waiting for the game";
  if (!isRunning()) return "AFK stopped";
  return recordOf(lobby.config).test_host === true ? "Testing on my character" : "AFK Lobby is running";
}

/** What it has told last: once the game is closed, the player still wants to know who got what. */
let told: Loose | null = null;

export function drawLobby(): void {
  const { afkLobby } = lobbyState;
  told = afkLobby ?? told;
  const lobby = afkLobby ?? NO_LOBBY;
  followRun();
  drawSettings();
  drawControls();
  drawChoice();
  lobbyEls.afkLobby.dataset.runs = String(isRunning());
  lobbyEls.afkState.classList.toggle("good", isRunning());
  setLine(els.afkTitle, titleOf(afkLobby));
  setLine(els.afkShiftStatus, shiftLine(lobby));
  setLine(els.afkStatus, afkLobby ? textOf(lobby.message) : "Waiting for the game's AFK lobby status.");
  // Written anew, the same words would be read aloud with each status.
  render(
    backgroundParts(lobby).map(
      ({ text, isData }, at) => html`${at ? " · " : ""}<span ?data-i18n-skip=${isData}>${text}</span>`,
    ),
    els.afkBackgroundStatus,
  );
  drawGuests(lobby);
  drawGifts();
  drawJoins(told);
  drawHistory(told);
}

let changedAt = Number.NEGATIVE_INFINITY;
let isBehind = false;
/** What the replies have told that the game's status may not know yet. */
let replied: Loose = {};

/** A reply tells at once how the lobby stands by now; for a moment, the game's status may not know it yet. */
export function takeReply(reply: unknown): void {
  const { afk_lobby } = recordOf(reply);
  if (!isRecord(afk_lobby)) return;
  changedAt = performance.now();
  replied = isBehind ? { ...replied, ...afk_lobby } : afk_lobby;
  // It may be over by the next status, which then says the same as the one before.
  isBehind = true;
  lobbyState.afkLobby = { ...lobbyState.afkLobby, ...afk_lobby };
  drawLobby();
  readStatusAfterLag();
}

const LOOK_MS = 1000;

/** A game that only says nothing, as while it loads a map, still has its lobby. */
function leaveGame(): void {
  if (bridgeState.bridgeOnline) return;
  if (bridgeState.isGameSilent) {
    setTimeout(leaveGame, LOOK_MS);
    return;
  }
  lobbyState.afkLobby = null;
  drawLobby();
}

export const lobbyView: StatusView = {
  name: "afkLobby",
  part: ({ afk_lobby }) => afk_lobby,
  isBehind: () => isBehind && !isStatusLate(changedAt),
  show({ afk_lobby }) {
    isBehind = isStatusLate(changedAt);
    const lobby = isRecord(afk_lobby) ? afk_lobby : null;
    // What a reply has left out, such as the lobby's settings, is there at once.
    lobbyState.afkLobby = isBehind ? { ...lobby, ...replied } : lobby;
    drawLobby();
  },
  clear: leaveGame,
};
