/**
 * Whom a click reaches, by name and right above its button. Markup says what it does, and for which choice:
 * `<p class="whom" data-whom="boosts">Boosts go to</p>`. A list of its own is named by its id: "#vehicleScope".
 */

import { html, render } from "lit-html";
import { originalText } from "../../../page/language/page_translator.ts";
import { partyState } from "./party_state.ts";
import { labelOfTarget, ME, playerLabel } from "./player_target.ts";
import { boostScopeOf, playersForScope, type Scope } from "./scopes.ts";
import { currentSpawnAnchor } from "./spawn_anchor.ts";

/** Their names as on every page; nobody as long as nobody is chosen. A list may choose for itself. */
export function namesReached(scope: Scope, list?: HTMLSelectElement): readonly string[] {
  if (scope === "local") return [ME];
  if (scope === "selected" && list) return list.value ? [labelOfTarget(list.value, partyState)] : [];
  return playersForScope(scope, partyState).map((player) => playerLabel(player, partyState));
}

/** "3 items go to Bob, Cara". Without anybody it says what to do first. */
export function tellWhom(
  line: HTMLElement,
  words: string,
  names: readonly string[],
  first = "Choose a player",
): void {
  line.classList.toggle("quiet", !names.length);
  render(names.length ? html`<span>${words} ${boldNames(names)}</span>` : html`<span>${first}</span>`, line);
}

/** In a sentence that says more. */
export const boldNames = (names: readonly string[]) => names.map(nameAt);

const nameAt = (name: string, at: number) =>
  html`${at ? ", " : ""}${name === ME ? html`<b>me</b>` : html`<b data-i18n-skip>${name}</b>`}`;

const PLACES: Readonly<Record<string, string>> = {
  party: "near another player",
  npc_nearest: "near the nearest NPC",
};

/** Where things appear; empty while nobody is named beside whom it is to be. */
export function nearWhom(): string {
  const anchor = currentSpawnAnchor();
  if (anchor !== "selected") return PLACES[anchor] ?? "near you";
  const [name] = namesReached("selected");
  return name === ME ? "near you" : name ? `near ${name}` : "";
}

const choices: Readonly<Record<string, () => readonly string[]>> = {
  boosts: () => namesReached(partyState.publicBoostScope),
  "party-actions": () => namesReached(partyState.boostTargetScope),
  "named-player": () => namesReached("selected"),
};

/** "local", "all" or "others". */
function choiceIn(selector: string): (() => readonly string[]) | undefined {
  const list = selector.startsWith("#") && document.querySelector<HTMLSelectElement>(selector);
  if (!list) return;
  return () => namesReached(list.value === "others" ? "nonhost" : boostScopeOf(list.value));
}

export function wireWhom(): void {
  const lines = Array.from(document.querySelectorAll<HTMLElement>("[data-whom]"), (line) => {
    const { whom = "" } = line.dataset;
    const names = choices[whom] ?? choiceIn(whom);
    if (!names) throw new Error(`There is no choice of players "${line.dataset.whom}"`);
    const words = originalText(line).trim();
    line.replaceChildren();
    return () => tellWhom(line, words, names());
  });
  const draw = () => {
    for (const tell of lines) tell();
  };
  window.addEventListener("zorv-targets-changed", draw);
  document.addEventListener("change", draw);
  draw();
}
