/**
 * The page as most players see it: tools grouped by what one wants to do, in place of the tab bar. What each page
 * shows stands in `entries/page/layout.ts`.
 */

import { loadAnew } from "../closing.ts";
import { onClick } from "../controls/clicks.ts";
import { addAppMenu } from "../header/app_menu.ts";
import { readStored, store } from "../kept/page_storage.ts";
import type { PageLayout } from "../page_layout.ts";
import { panelsAreShownWith, tabOf, unfold } from "../reveal.ts";
import { onTabShown, switchTab } from "../tabs.ts";
import { drawHome } from "./home.ts";
import { createHistory, HOME, placeOf, sectionWith } from "./navigation.ts";
import { takeLayout } from "./routes.ts";
import { closeNavigation, markPlace, startNavigation } from "./sidebar.ts";
import { focusHeading, makeTaskPage, showPage } from "./task_page.ts";

const MODE_KEY = "zorv.workspace.mode.v1";

/** False in the classic layout: a tab bar, and panels that the player arranges. */
export const workspaceEnabled: boolean =
  !!globalThis.document &&
  new URLSearchParams(location.search).get("workspace") !== "classic" &&
  readStored(MODE_KEY) !== "classic";

/** The section in which each tab was left. */
const chosen = new Map<string, string>();
const history = createHistory(HOME);

/** Goes before everything that binds a control: Home takes some out of the page. */
export function startWorkspace(layout: PageLayout): void {
  takeLayout(layout);
  addModeButton();
  if (workspaceEnabled) keepWorkspaceParts();
  else keepClassicParts();
  // Whoever arranges panels has the View menu at hand.
  addAppMenu(workspaceEnabled);
  if (!workspaceEnabled) return;
  document.body.classList.add("zorv-workspace");
  startNavigation();
  drawHome();
  for (const tab of document.querySelectorAll<HTMLElement>(".tab-panel")) makeTaskPage(tab);

  onClick("[data-workspace-tab]", ({ dataset }) =>
    openPage(dataset.workspaceTab ?? "", dataset.workspaceSection),
  );
  onClick("#workspaceBackBtn", goBack);
  panelsAreShownWith((panel, tab) => {
    openPage(tab, sectionWith(tab, panel.dataset.zorvPanel ?? "")?.id);
    revealPanel(panel);
  });
  onTabShown(arriveAt);
  arriveAt(HOME.tab);
  if (new URLSearchParams(location.search).get("missionsReview") === "1") openPage("boosting", "missions");
}

function addModeButton(): void {
  const button = document.createElement("button");
  button.className = "plain workspace-mode-button";
  button.dataset.block = "layout-mode";
  button.textContent = workspaceEnabled ? "Classic layout" : "New layout";
  // There, the player arranges them himself.
  if (workspaceEnabled) button.dataset.searchAliases = "move panels|arrange panels|own layout";
  button.title = "Switch layout and reload the panel. Your saved classic layouts are retained.";
  button.addEventListener("click", () =>
    loadAnew({ title: "Switch the layout?", confirm: "Switch layout" }, () =>
      store(MODE_KEY, workspaceEnabled ? "classic" : "workspace"),
    ),
  );
  document.querySelector(".header-main-actions")?.append(button);
}

/** Hears of every change of tab, whoever causes it. */
export function arriveAt(tab: string): void {
  const place = placeOf(tab, chosen.get(tab));
  history.arriveAt(place);
  showPage(place);
  markPlace(place, history.canGoBack());
}

export function openPage(tab: string, section?: string): void {
  chosen.set(tab, placeOf(tab, section).section);
  switchTab(tab);
  document.querySelector(".tab-shell")?.scrollTo(0, 0);
  closeNavigation();
  focusHeading(tab);
}

function goBack(): void {
  const place = history.goBack();
  if (place) openPage(place.tab, place.section);
}

/** Makes one panel visible on its own page; switching to that is the caller's. False when the page lacks it. */
export function revealPanel(panel: HTMLElement | null): boolean {
  const tab = panel && tabOf(panel);
  if (!tab) return false;
  const section = sectionWith(tab, panel.dataset.zorvPanel ?? "");
  if (section?.panels?.includes(panel.dataset.zorvPanel ?? "")) {
    chosen.set(tab, section.id);
    arriveAt(tab);
  }
  panel.classList.remove("workspace-section-hidden");
  unfold(panel);
  return true;
}

const all = (selector: string) => document.querySelectorAll<HTMLElement>(selector);

/** The markup has what both layouts show. Each takes out what is the other's, before anything is bound to it. */
function remove(selector: string): void {
  for (const element of all(selector)) element.remove();
}

/**
 * What this layout has on other panels moves there. Such an element is there once for both layouts, and so is each name
 * by which the code knows it.
 */
function keepClassicParts(): void {
  const blocks = new Map(Array.from(all("[data-block]"), (block) => [block.dataset.block, block]));
  for (const place of all("[data-holds]")) {
    const names = place.dataset.holds?.split(" ") ?? [];
    place.replaceWith(...names.map((name) => blocks.get(name) ?? ""));
  }
  remove("[data-only=workspace]");
}

function keepWorkspaceParts(): void {
  remove("[data-only=classic], [data-holds]");
  for (const panel of all("[data-workspace-title]")) {
    const { workspaceTitle = "" } = panel.dataset;
    panel.dataset.zorvTitle = workspaceTitle;
    panel.querySelector("h2")?.replaceChildren(workspaceTitle);
  }
}
