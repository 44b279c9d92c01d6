/**
 * Of buttons that each send to somebody else, the golden one is for whom the player has chosen last. In the markup,
 * `data-receivers` of their row names the list that says who the named player is there.
 */

import { onClick } from "../../../page/controls/clicks.ts";

/** Each says in one of its attributes for whom it is. */
const buttonFor = (scope: string, row: Element): HTMLElement | undefined =>
  [...row.querySelectorAll("button")].find(({ dataset }) => Object.values(dataset).includes(scope));

const SCOPES = ["local", "selected", "all", "nonhost"];

function makeGolden(scope: string, row: Element): void {
  for (const each of SCOPES) buttonFor(each, row)?.classList.toggle("primary", each === scope);
}

/** The player has just chosen whom these lists show. */
export function preferChoiceOf(isMeant: (list: HTMLSelectElement) => boolean): void {
  for (const row of document.querySelectorAll<HTMLElement>("[data-receivers]")) {
    const list = document.getElementById(row.dataset.receivers ?? "");
    if (list instanceof HTMLSelectElement && isMeant(list)) {
      makeGolden(list.value ? "selected" : "local", row);
    }
  }
}

export const wireGoldenReceivers = (): void =>
  onClick("[data-receivers] button", (button) => {
    const row = button.closest("[data-receivers]");
    const scope = row && SCOPES.find((scope) => buttonFor(scope, row) === button);
    if (scope) makeGolden(scope, row);
  });
