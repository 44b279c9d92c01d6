/**
 * Whom items go to. A list says it, and to choose there sends nothing; the golden button says whom it reaches now. In the
 * markup, `data-receivers` of that list names another one, which has the named player there. Buttons name the first one:
 * `data-gives-to` the golden one, `data-pins-for` the one that puts the same into the Quick Menu.
 *
 * What can't be taken back says so as well: `data-for` of its button names a choice as `data-whom` does, and adds "for
 * Bob" to the button's own words.
 */

import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { chooseIn } from "../../../page/controls/list_segments.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { keepChoice } from "./party_view.ts";
import { ME } from "./player_target.ts";
import { boostScopeOf, type Scope } from "./scopes.ts";
import { choiceNamed, namesReached, whyNobody } from "./whom.ts";

const PINS: Readonly<Record<Scope, string>> = {
  local: "+ QM Me",
  selected: "+ QM Named Player",
  all: "+ QM All",
  nonhost: "+ QM Other Players",
};

function listNamed(id = ""): HTMLSelectElement | undefined {
  const list = document.getElementById(id);
  return list instanceof HTMLSelectElement ? list : undefined;
}

const inWords = ([name, ...others]: readonly string[]): string =>
  others.length ? `${others.length + 1} players` : name === ME ? "me" : (name ?? "");

/** Whoever goes on clicking while this changes has not seen it: he reaches nobody else. */
function tellReached(button: HTMLElement, names: readonly string[], added: string): void {
  button.dataset.reaches = names.join(", ");
  // Shown by the style sheet: the button's own words are what its answers begin with.
  button.dataset.added = added && ZorvTranslateUi.text(added);
}

function nameReceivers(): void {
  for (const button of document.querySelectorAll<HTMLElement>("[data-gives-to]")) {
    const list = listNamed(button.dataset.givesTo);
    const scope = boostScopeOf(list?.value ?? "");
    const names = namesReached(scope, listNamed(list?.dataset.receivers));
    setLine(button, names.length ? `Give to ${inWords(names)}` : "Give");
    button.classList.toggle("primary", names.length > 0);
    tellReached(button, names, names.length ? "" : whyNobody(scope));
  }
  for (const button of document.querySelectorAll<HTMLElement>("[data-for]")) {
    const names = namesReached(choiceNamed(button.dataset.for)());
    tellReached(button, names, names.length ? `for ${inWords(names)}` : "");
  }
  for (const button of document.querySelectorAll<HTMLElement>("[data-pins-for]")) {
    setLine(button, PINS[boostScopeOf(listNamed(button.dataset.pinsFor)?.value ?? "")]);
  }
}

/** The player has just chosen somebody in this list: he is meant. */
export function preferChoiceOf(names: HTMLSelectElement): void {
  const list = document.querySelector<HTMLSelectElement>(`[data-receivers="${names.id}"]`);
  if (list) chooseIn(list, names.value ? "selected" : "local");
}

/** "Named Player" means whom the list shows then: others may be named for other things later. */
function keepReceiver({ target: list }: Event): void {
  if (!(list instanceof HTMLSelectElement) || list.value !== "selected") return;
  const names = listNamed(list.dataset.receivers);
  if (names) keepChoice(names);
}

export function wireReceivers(): void {
  onClick("[data-gives-to]", ({ dataset }) => {
    const list = listNamed(dataset.givesTo);
    const names = listNamed(list?.dataset.receivers);
    // They are where the answer sends the player.
    if (list?.value === "selected" && names && !names.value) names.focus();
  });
  for (const change of ["zorv-targets-changed", "zorv-language-change"]) {
    window.addEventListener(change, nameReceivers);
  }
  document.addEventListener("change", keepReceiver);
  document.addEventListener("change", nameReceivers);
  nameReceivers();
}
