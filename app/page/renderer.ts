import { html, render } from "lit-html";
import type { BridgeStatus, RosterPlayer } from "../shared/bridge.ts";
import { messageOf } from "../shared/errors.ts";
import { pollStatus, setTarget } from "./game_status.ts";

const element = (id: string): HTMLElement => {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no element "${id}"`);
  return found;
};

const live = element("liveSummary");
const summary = element("bridgeSummary");
const help = element("offlineHelp");
const partyPanel = element("partyPanel");
const partyList = element("partyList");
const target = element("targetSummary");

const setLine = (line: HTMLElement, text: string, kind: "" | "ok" | "warning" | "bad" = ""): void => {
  line.textContent = text;
  line.className = `line ${kind}`.trim();
};

let choosing = false;

function showStatus(status: BridgeStatus): void {
  const players = Array.isArray(status.players) ? status.players : [];
  const count = `${players.length} ${players.length === 1 ? "player" : "players"}`;
  live.className = status.ok ? "live ok" : "live bad";
  live.lastElementChild?.replaceChildren(status.ok ? `Game connected · ${count}` : "Game not connected");
  setLine(
    summary,
    status.ok
      ? `Game connected | Players: ${players.length} | Selected: ${status.selected_player || "none"} | Waiting: ${status.queue ?? 0}`
      : (status.message ?? "Bridge offline."),
    status.ok ? "ok" : "bad",
  );
  help.hidden = status.ok;
  partyPanel.hidden = !status.ok;
  if (status.ok) showParty(status, players);
}

function showParty(status: BridgeStatus, players: readonly RosterPlayer[]): void {
  const row = (player: RosterPlayer) => {
    const named =
      player.name === status.selected_player &&
      player.index === (status.selected_player_index ?? player.index);
    return html`<li class=${named ? "player named" : "player"}>
      <span class="name">${player.name}</span>
      ${player.index === status.host_player_index ? html`<span class="tag">Host</span>` : ""}
      ${
        named
          ? html`<span class="tag">Named player</span>`
          : html`<button ?disabled=${choosing} @click=${() => choose(status, player)}>Make named player</button>`
      }
    </li>`;
  };
  render(
    players.length ? players.map(row) : html`<li class="quiet">Nobody is in a session yet.</li>`,
    partyList,
  );
}

async function choose(status: BridgeStatus, player: RosterPlayer): Promise<void> {
  choosing = true;
  showStatus(status);
  setLine(target, `Setting target ${player.name}...`, "warning");
  try {
    const { ok, message } = await setTarget(player);
    if (ok) setLine(target, `Named player: ${player.name}`, "ok");
    else setLine(target, message || "Target update failed.", "bad");
  } catch (error) {
    setLine(target, messageOf(error), "bad");
  }
  choosing = false;
  await readNow();
}

const readNow = pollStatus(showStatus);
