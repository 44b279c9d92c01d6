/** What is on for whom (God Mode, No Reload …), wherever the page has a place for such toggles. */

import { html, nothing, render } from "lit-html";
import { onPress, type PressedCommand, pressCommand } from "../../../page/actions/action_buttons.ts";
import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { outcomeWhile } from "../../../page/actions/command.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { partyState, playersForScope, toNamedPlayer } from "../../party/page/index.ts";
import { type NotePart, shownToggle, summaryOf } from "./toggle_notes.ts";
import { type GameplayToggle, toggleOf, toggleTable } from "./toggle_table.ts";

const WAIT_MS = 15_000;

const toggleState = stateSlice({
  /** What the game last told of its toggles. */
  farmingLab: {} as Record<string, unknown>,
});

function tellSummary(): void {
  const { text, kind } = summaryOf(toggleState.farmingLab);
  for (const line of document.querySelectorAll<HTMLElement>("[data-farming-status]")) {
    setLine(line, text, kind);
  }
}

const notePart = ({ text, kind, isData }: NotePart, at: number) =>
  html`${at ? " · " : ""}<span class=${kind || nothing} data-i18n-skip=${isData ? "" : nothing}>${text}</span>`;

const shownNow = (toggle: GameplayToggle) =>
  shownToggle(toggle, toggleState.farmingLab, playersForScope(partyState.publicBoostScope, partyState));

function toggleRow(toggle: GameplayToggle) {
  const { feature, label, searchWords = [] } = toggle;
  const { isKnown, isOn, isOff, note, tooltip } = shownNow(toggle);
  const button = (text: "On" | "Off", name: string, isPressed: boolean) => html`<button
    aria-label="${name} ${label}"
    aria-pressed=${isPressed}
    data-farming-feature=${feature}
    data-switches=${feature}
    data-farming-enabled=${text === "On"}
    ?disabled=${!isKnown}
  >${text}</button>`;
  return html`<li id="farmingLab_${feature}" class="switch" data-answers title=${tooltip || nothing}>
    <div>
      <span>${label}</span>
      <p class="note">${note.map(notePart)}</p>
      <p class="line answer" role="status"></p>
    </div>
    <fieldset
      class="segments"
      aria-label=${label}
      data-search-aliases=${[feature.replaceAll("_", " "), ...searchWords].join("|")}
    >
      ${button("On", "Enable", isOn)}${button("Off", "Disable", isOff)}
    </fieldset>
  </li>`;
}

function drawToggles(): void {
  for (const [place, toggles] of Object.entries(toggleTable)) {
    const element = document.getElementById(place);
    // What the markup has there for all of them stays below.
    const last = element?.querySelector("[data-farming-all-off]")?.closest("li");
    if (element) render(toggles.map(toggleRow), element, { renderBefore: last ?? null });
  }
  for (const button of document.querySelectorAll<HTMLButtonElement>("[data-farming-all-off]")) {
    button.disabled = !isRecord(toggleState.farmingLab.features);
  }
}

/** An answer stands in place of what is on: it goes once that may be something else. */
function forgetToggleAnswers(): void {
  for (const place of Object.keys(toggleTable)) {
    const element = document.getElementById(place);
    if (element) forgetAnswersIn(element);
  }
}

let drawnFor = "";

function drawForTargets(): void {
  // While a map loads, the party is empty: what was on last stays in sight.
  if (!bridgeState.bridgeOnline) return;
  const targets = `${partyState.publicBoostScope} ${partyState.selectedTarget}`;
  if (targets !== drawnFor) forgetToggleAnswers();
  drawnFor = targets;
  drawToggles();
}

export const gameplayTogglesView: StatusView = {
  name: "gameplayToggles",
  part: ({ farming_lab }) => farming_lab,
  show({ farming_lab }) {
    toggleState.farmingLab = recordOf(farming_lab);
    drawToggles();
    tellSummary();
  },
};

async function send(button: HTMLElement, command: Omit<PressedCommand, "action">): Promise<void> {
  await pressCommand(button, { action: "farming_lab", waitMs: WAIT_MS, ...command });
  await bridgeStatus({ quiet: true });
}

function setToggle(button: HTMLElement, toggle: GameplayToggle, enabled: boolean) {
  const { feature, label, isGlobal } = toggle;
  const { publicBoostScope: target_scope, selectedTarget: target_player } = partyState;
  const isForNamed = !isGlobal && target_scope === "selected";
  return send(button, {
    label: `${label} ${enabled ? "On" : "Off"}`,
    payload: () => ({
      op: "set",
      feature,
      enabled,
      ...(!isGlobal && { target_scope }),
      ...(isForNamed && { target_player }),
    }),
    outcome: (result) => outcomeWhile(() => shownNow(toggle)[enabled ? "isOn" : "isOff"], result),
    // A pick that is still on its way goes first.
    ...(isForNamed && { route: toNamedPlayer }),
  });
}

function wireAllOff(): void {
  for (const button of document.querySelectorAll<HTMLElement>("[data-farming-all-off]")) {
    button.dataset.searchAliases = "Turn All Farming Controls Off|all boosts off|turn everything off";
  }
  onPress("[data-farming-all-off]", (button) => {
    forgetToggleAnswers();
    return send(button, { label: "Turn Off All Gameplay Toggles", payload: () => ({ op: "off" }) });
  });
}

export function wireGameplayToggles(): void {
  onPress("[data-farming-feature]", (button) => {
    const { farmingFeature = "", farmingEnabled } = button.dataset;
    const toggle = toggleOf(farmingFeature);
    return toggle && setToggle(button, toggle, farmingEnabled === "true");
  });
  wireAllOff();
  window.addEventListener("zorv-targets-changed", drawForTargets);
  drawToggles();
}
