/** The one way to bring something into the player's sight, whatever keeps him from seeing it. */

import { onClick } from "./controls/clicks.ts";
import { switchTab } from "./tabs.ts";

export const tabOf = (element: Element): string | undefined =>
  element.closest(".tab-panel")?.id.replace("tab-", "");

type ShowPanel = (panel: HTMLElement, tab: string) => void;

let showPanel: ShowPanel = (_panel, tab) => switchTab(tab);

/** A layout that shows less than a whole tab says how it brings a panel. */
export function panelsAreShownWith(show: ShowPanel): void {
  showPanel = show;
}

/** Gives back what is in sight now: the element, or what it would stand in. */
export function reveal(element: HTMLElement): HTMLElement {
  const panel = element.closest<HTMLElement>("[data-zorv-panel]");
  const tab = tabOf(element);
  // Some panels stand on several pages: the player stays where he sees it.
  if (tab && !(panel ?? element).checkVisibility({ visibilityProperty: true })) {
    if (panel) showPanel(panel, tab);
    else switchTab(tab);
  }
  if (panel) unfold(panel);
  const bring = (): HTMLElement => {
    let shown = element;
    while (!shown.checkVisibility() && shown.parentElement) shown = shown.parentElement;
    shown.scrollIntoView({ block: tab ? "start" : "nearest" });
    return shown;
  };
  // On a page that is opened for the first time, this comes once all that stands before the element is drawn.
  element.addEventListener("zorv-reveal", bring, { once: true });
  unfold(element);
  return bring();
}

export function openPanel(name: string): void {
  const panel = document.querySelector<HTMLElement>(`[data-zorv-panel="${CSS.escape(name)}"]`);
  if (panel) reveal(panel);
}

/**
 * Opens whatever folds keep the element, or a panel's choice of a player, from being seen. Whoever shows one view of
 * several there hears "zorv-reveal", and turns to the one that holds the event's target.
 */
export function unfold(element: HTMLElement): void {
  for (const fold of element.querySelectorAll<HTMLDetailsElement>(":scope > .workspace-scope"))
    fold.open = true;
  let fold = element.closest("details");
  for (; fold; fold = fold.parentElement?.closest("details") ?? null) fold.open = true;
  element.dispatchEvent(new Event("zorv-reveal", { bubbles: true }));
}

export function wirePanelShortcuts(): void {
  onClick("[data-open-panel]", ({ dataset }) => openPanel(dataset.openPanel ?? ""));
}
