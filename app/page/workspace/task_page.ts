/** What stands in the middle: a heading, and the panels of one task. */

import { html, render } from "lit-html";
import type { StatusView } from "../game/status_views.ts";
import { HOME, isSame, type Place, routeTo, sectionOf } from "./navigation.ts";
import { isShared, isShownIn, rankIn } from "./routes.ts";

/** Each page says when there is no game. */
export const gameClosed: StatusView = {
  name: "gameClosed",
  show: () => document.body.classList.remove("game-closed"),
  clear: () => document.body.classList.add("game-closed"),
};

const tabPanel = (tab: string) => document.getElementById(`tab-${tab}`);

/** The keyboard goes from panel to panel as they stand in the page: that has to be the way of the eye. */
function inSight(tab: HTMLElement): HTMLElement[] {
  const rank = ({ dataset }: HTMLElement) => rankIn(tab.id.replace("tab-", ""), dataset.zorvPanel ?? "");
  return [...tab.querySelectorAll<HTMLElement>("[data-zorv-panel]")].sort((a, b) => rank(a) - rank(b));
}

export function makeTaskPage(tab: HTMLElement): void {
  const heading = document.createElement("header");
  heading.className = "workspace-heading";
  const panels = document.createElement("div");
  panels.className = "workspace-panels";
  panels.append(...inSight(tab));
  tab.prepend(heading, ...tab.querySelectorAll(":scope > .head"), panels);
  // The player can't arrange them here: no grid is to take hold of them.
  tab.removeAttribute("data-zorv-layout-tab");
}

export function showPage(place: Place): void {
  const tab = tabPanel(place.tab);
  const root = tab?.querySelector<HTMLElement>(".workspace-panels");
  if (!tab || !root) return;
  const section = sectionOf(place.tab, place.section);
  document.querySelector(".tab-shell")?.classList.toggle("at-home", isSame(place, HOME));
  let tools = 0;
  let isEmpty = true;
  for (const panel of root.querySelectorAll<HTMLElement>(":scope > [data-zorv-panel]")) {
    const name = panel.dataset.zorvPanel ?? "";
    const isShown = !section || isShownIn(section, name);
    panel.classList.toggle("workspace-section-hidden", !isShown);
    if (panel.hidden) continue;
    if (!isShared(name)) panel.style.order = String(Math.max(section?.panels?.indexOf(name) ?? 0, 0));
    if (isShown) isEmpty = false;
    if (isShown && !isShared(name)) tools++;
  }
  root.classList.toggle("workspace-single-tool", tools === 1);
  root.hidden = isEmpty;
  drawHeading(tab, place);
}

/** Asked of the browser, it would work out how the whole page looks, which still changes at the start. */
const UNSEEN = "[hidden], .workspace-section-hidden";

function drawHeading(tab: HTMLElement, place: Place): void {
  const heading = tab.querySelector<HTMLElement>(".workspace-heading");
  const { group, route } = routeTo(place);
  if (!heading) return;
  render(
    html`
      <h2 tabindex="-1">
        <small>${group?.label ?? "Your tools, organized by task"}</small>
        <span>${route?.label ?? sectionOf(place.tab, place.section)?.label ?? place.tab}</span>
      </h2>
      <p class="bad when-closed">Game not connected: start Borderlands 4 and load a character.</p>
      <p class="bad when-closed lacks-mod">
        <span>Game not connected: its mod is not installed yet.</span>
        <button data-workspace-tab="updates">Install it</button>
      </p>
    `,
    heading,
  );
  // A page may have something to offer beside its title.
  const head = [...tab.querySelectorAll(".head")].find((one) => !one.closest(UNSEEN));
  const at = head ?? tab;
  if (heading.parentElement !== at) at.prepend(heading);
}

export const focusHeading = (tab: string): void =>
  tabPanel(tab)?.querySelector<HTMLElement>(".workspace-heading h2")?.focus({ preventScroll: true });
