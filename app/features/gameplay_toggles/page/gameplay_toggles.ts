/** What is on for whom (God Mode, No Reload …), wherever the page has a place for such toggles. */

import { html, nothing, render } from "lit-html";
import { runAction } from "../../../page/actions/run_action.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { onClick } from "../../../page/clicks.ts";
import { type Kind, setLine } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../../../page/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { bridgeStatus } from "../../../page/status.ts";
import type { StatusView } from "../../../page/status_views.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { boostOutput, namedBoostTargetProblem, partyState, playersForScope } from "../../party/page/index.ts";
import { type NotePart, shownToggle, summaryOf } from "./toggle_notes.ts";
import { type GameplayToggle, toggleOf, toggleTable } from "./toggle_table.ts";

const WAIT_MS = 15_000;

const toggleState = stateSlice({
  /** What the game last told of its toggles; null while there is no game. */
  farmingLab: null as Record<string, unknown> | null,
  /**
   * What the status lines tell of a command stands until then. A refusal stays until the toggles change: the status
   * that follows it says nothing new.
   */
  farmingToldUntil: "change" as "change" | "status" | "target",
});

function tell(text: string, kind: Kind, until: typeof toggleState.farmingToldUntil = "change"): void {
  toggleState.farmingToldUntil = until;
  for (const line of document.querySelectorAll<HTMLElement>("[data-farming-status]")) {
    setLine(line, text, kind);
  }
}

function tellSummary(): void {
  const { text, kind } = summaryOf(toggleState.farmingLab);
  tell(text, kind);
}

const notePart = ({ text, kind, isData }: NotePart, at: number) =>
  html`${at ? " · " : ""}<span class=${kind || nothing} data-i18n-skip=${isData ? "" : nothing}>${text}</span>`;

function toggleRow(toggle: GameplayToggle) {
  const { feature, label, searchWords = [] } = toggle;
  const players = playersForScope(partyState.publicBoostScope, partyState);
  const { isKnown, isOn, note, tooltip } = shownToggle(toggle, toggleState.farmingLab, players);
  return html`<div
    id="farmingLab_${feature}"
    class="gameplay-toggle"
    role="group"
    aria-label=${label}
    title=${tooltip || nothing}
    data-search-aliases=${[feature.replaceAll("_", " "), ...searchWords].join("|")}
  >
    <b>${label}</b>
    <p class="quiet">${note.map(notePart)}</p>
    <button
      class=${isOn ? "is-on" : nothing}
      aria-label="Enable ${label}"
      data-farming-feature=${feature}
      data-farming-enabled="true"
      ?disabled=${!isKnown}
    >On</button>
    <button aria-label="Disable ${label}" data-farming-feature=${feature} ?disabled=${!isKnown}>Off</button>
  </div>`;
}

function drawToggles(): void {
  for (const [place, toggles] of Object.entries(toggleTable)) {
    const element = document.getElementById(place);
    if (element) render(toggles.map(toggleRow), element);
  }
  for (const button of document.querySelectorAll<HTMLButtonElement>("[data-farming-all-off]")) {
    button.disabled = !isRecord(toggleState.farmingLab?.features);
  }
}

function show(farmingLab: typeof toggleState.farmingLab): void {
  toggleState.farmingLab = farmingLab;
  drawToggles();
  tellSummary();
}

export const gameplayTogglesView: StatusView = {
  name: "gameplayToggles",
  part: ({ farming_lab }) => farming_lab,
  isBehind: () => toggleState.farmingToldUntil === "status",
  show: ({ farming_lab }) => show(recordOf(farming_lab)),
  clear: () => show(null),
};

async function send(label: string, payload: Payload): Promise<void> {
  tell("Applying gameplay control…", "warning");
  try {
    const result = await runAction("farming_lab", payload, boostOutput, WAIT_MS, label);
    // One that the game has put off is not in its next status yet.
    const isDone = recordOf(unwrapActionData(result)).ok === true;
    tell(resultMessage(result), actionSucceeded(result) ? "ok" : "warning", isDone ? "status" : "change");
  } catch (error) {
    tell(messageOf(error), "bad");
    throw error;
  }
  await bridgeStatus({ quiet: true });
}

async function setToggle({ feature, label, isGlobal }: GameplayToggle, enabled: boolean): Promise<void> {
  const name = `${label} ${enabled ? "On" : "Off"}`;
  const payload = { op: "set", feature, enabled };
  if (isGlobal) return send(name, payload);

  const { publicBoostScope: target_scope, selectedTarget: target_player } = partyState;
  if (target_scope !== "selected") return send(name, { ...payload, target_scope });
  const problem = namedBoostTargetProblem();
  if (problem) return tell(problem, "warning", "target");
  return send(name, { ...payload, target_scope, target_player });
}

/** What one might take it to stop as well. */
const ALL_OFF_NOTE =
  "Stops weapon, survival, skill, glide, vendor-refresh and weighted-roll boosts for everyone. Game-provided toggles, 100% Drop Rate and numeric settings have separate controls.";

function wireAllOff(): void {
  for (const button of document.querySelectorAll<HTMLElement>("[data-farming-all-off]")) {
    button.dataset.searchAliases = "Turn All Farming Controls Off|all boosts off";
    const note = document.createElement("p");
    note.className = "quiet";
    note.textContent = ALL_OFF_NOTE;
    button.parentElement?.after(note);
  }
  onClick("[data-farming-all-off]", () => send("Turn Off All Gameplay Toggles", { op: "off" }));
}

export function wireGameplayToggles(): void {
  onClick("[data-farming-feature]", ({ dataset }) => {
    const toggle = toggleOf(dataset.farmingFeature ?? "");
    return toggle && setToggle(toggle, dataset.farmingEnabled === "true");
  });
  wireAllOff();
  window.addEventListener("zorv-targets-changed", () => {
    drawToggles();
    if (toggleState.farmingToldUntil === "target") tellSummary();
  });
  drawToggles();
}
