/**
 * Of buttons that each send to somebody else, the golden one is for whom the player has chosen last. In the markup,
 * `data-receivers` of their row names the list that says who the named player is there.
 */

import { onClick } from "../../../page/controls/clicks.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { ME } from "./player_target.ts";
import type { Scope } from "./scopes.ts";
import { namesReached } from "./whom.ts";

/** Each says in one of its attributes for whom it is. */
const buttonFor = (scope: string, row: Element): HTMLElement | undefined =>
  [...row.querySelectorAll("button")].find(({ dataset: { reaches: _, ...named } }) =>
    Object.values(named).includes(scope),
  );

const SCOPES: readonly Scope[] = ["local", "selected", "all", "nonhost"];

const listOf = (row: HTMLElement): HTMLSelectElement | undefined => {
  const list = document.getElementById(row.dataset.receivers ?? "");
  return list instanceof HTMLSelectElement ? list : undefined;
};

/** As an attribute, which the style sheet shows: the button's own words are what its answers begin with. */
function nameReceivers(): void {
  for (const row of document.querySelectorAll<HTMLElement>("[data-receivers]")) {
    for (const scope of SCOPES.slice(1)) {
      const names = namesReached(scope, listOf(row));
      const spoken = names.map((name) => (name === ME ? ZorvTranslateUi.text(ME) : name));
      buttonFor(scope, row)?.setAttribute("data-reaches", spoken.join(", "));
    }
  }
}

function makeGolden(scope: string, row: Element): void {
  for (const each of SCOPES) buttonFor(each, row)?.classList.toggle("primary", each === scope);
}

/** The player has just chosen whom these lists show. */
export function preferChoiceOf(isMeant: (list: HTMLSelectElement) => boolean): void {
  for (const row of document.querySelectorAll<HTMLElement>("[data-receivers]")) {
    const list = listOf(row);
    if (list && isMeant(list)) makeGolden(list.value ? "selected" : "local", row);
  }
}

export function wireGoldenReceivers(): void {
  onClick("[data-receivers] button", (button) => {
    const row = button.closest<HTMLElement>("[data-receivers]");
    const scope = row && SCOPES.find((scope) => buttonFor(scope, row) === button);
    if (!scope) return;
    makeGolden(scope, row);
    // The names are where the answer sends the player.
    const names = scope === "selected" && listOf(row);
    if (names && !names.value) names.focus();
  });
  for (const change of ["zorv-targets-changed", "zorv-language-change"]) {
    window.addEventListener(change, nameReceivers);
  }
  document.addEventListener("change", ({ target }) => {
    if (target instanceof HTMLSelectElement && target.dataset.playerSelect !== undefined) nameReceivers();
  });
}
