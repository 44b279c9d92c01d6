/**
 * Whom a click reaches, by name and right above its button. Markup says what it does, and for which choice:
 * `<p class="whom" data-whom="boosts">Boosts go to</p>`. A list of its own is named by its id: "#vehicleScope".
 */

import { html, render } from "lit-html";
import { originalText } from "../../../page/language/page_translator.ts";
import { partyState } from "./party_state.ts";
import { labelOfTarget, ME, playerLabel } from "./player_target.ts";
import { boostScopeOf, NO_GUESTS, playersForScope, type Scope } from "./scopes.ts";
import { currentSpawnAnchor } from "./spawn_anchor.ts";

/** Their names as on every page; nobody as long as nobody is chosen. A list may choose for itself. */
export function namesReached(scope: Scope, list?: HTMLSelectElement): readonly string[] {
  if (scope === "local") return [ME];
  if (scope === "selected" && list) return list.value ? [labelOfTarget(list.value, partyState)] : [];
  return playersForScope(scope, partyState).map((player) => playerLabel(player, partyState));
}

export function whyNobody(scope: Scope): string {
  if (scope === "selected") return "Choose a player";
  return partyState.players.length ? NO_GUESTS : "No players loaded";
}

/** "3 items go to Bob, Cara", or why they go to nobody. */
export function tellWhom(line: HTMLElement, words: string, scope: Scope, list?: HTMLSelectElement): void {
  const names = namesReached(scope, list);
  if (!names.length) {
    tellFirst(line, whyNobody(scope));
    return;
  }
  line.classList.remove("quiet");
  render(html`<span>${words} ${boldNames(names)}</span>`, line);
}

/** In place of that: what has to be done first. */
export function tellFirst(line: HTMLElement, what: string): void {
  line.classList.add("quiet");
  render(html`<span>${what}</span>`, line);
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

const choices: Readonly<Record<string, () => Scope>> = {
  boosts: () => partyState.publicBoostScope,
  "party-actions": () => partyState.boostTargetScope,
  "named-player": () => "selected",
};

/** "local", "all" or "others". */
function choiceIn(selector: string): (() => Scope) | undefined {
  const list = selector.startsWith("#") && document.querySelector<HTMLSelectElement>(selector);
  if (!list) return;
  return () => (list.value === "others" ? "nonhost" : boostScopeOf(list.value));
}

/** By the name that markup has for it. */
export function choiceNamed(name = ""): () => Scope {
  const scope = choices[name] ?? choiceIn(name);
  if (!scope) throw new Error(`There is no choice of players "${name}"`);
  return scope;
}

export function wireWhom(): void {
  const lines = Array.from(document.querySelectorAll<HTMLElement>("[data-whom]"), (line) => {
    const scope = choiceNamed(line.dataset.whom);
    const words = originalText(line).trim();
    line.replaceChildren();
    return () => tellWhom(line, words, scope());
  });
  const draw = () => {
    for (const tell of lines) tell();
  };
  window.addEventListener("zorv-targets-changed", draw);
  document.addEventListener("change", draw);
  draw();
}
