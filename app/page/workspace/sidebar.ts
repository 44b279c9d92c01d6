/** The sidebar. A narrow window has no room for it: there it opens in a drawer above the page. */

import { html, render } from "lit-html";
import { onClick } from "../controls/clicks.ts";
import { elementGroup } from "../elements.ts";
import { icon } from "./icons.ts";
import { groupOf, HOME, isSame, type Place, placeOf } from "./navigation.ts";
import { routeButton, routeButtons } from "./route_button.ts";
import { groups } from "./routes.ts";

const { workspaceShell, workspaceNavigation, workspaceDrawer, workspaceMenuBtn } = elementGroup({
  workspaceShell: "div",
  workspaceNavigation: "aside",
  workspaceDrawer: "dialog",
  workspaceMenuBtn: "button",
});

export function startNavigation(): void {
  drawSidebar();
  onClick("#workspaceMenuBtn", openNavigation);
  onClick(".workspace-close", closeNavigation);
  workspaceDrawer.addEventListener("click", ({ target }) => {
    // Beside the sidebar.
    if (target === workspaceDrawer) closeNavigation();
  });
  workspaceDrawer.addEventListener("close", putBack);
  matchMedia("(max-width: 760px)").addEventListener("change", ({ matches }) => {
    if (!matches) closeNavigation();
  });
}

function drawSidebar(): void {
  render(
    html`
      <div class="workspace-drawer-head">
        <p class="workspace-brand" title="Brassfern — Powered by Garv">Brassfern</p>
        <button class="plain workspace-close">Close navigation</button>
      </div>
      <nav aria-label="Main workspaces">
        ${routeButton(html`${icon("home")}Home`, HOME.tab, HOME.section)}
        <button id="workspaceBackBtn" aria-label="Back to previous page" disabled>${icon("back")}Back</button>
        ${groups.map(
          ({ label, icon: picture, routes }) =>
            html`<details data-group=${label}>
              <summary>${icon(picture)}${label}</summary>
              ${routeButtons(routes)}
            </details>`,
        )}
      </nav>
      <p class="workspace-sidebar-hint">Search all tools with Ctrl+K. App → View has text size and spacing.</p>
    `,
    workspaceNavigation,
  );
}

function openNavigation(): void {
  if (workspaceDrawer.open) return;
  workspaceDrawer.append(workspaceNavigation);
  workspaceDrawer.showModal();
  workspaceMenuBtn.ariaExpanded = "true";
  workspaceNavigation.querySelector<HTMLElement>(".workspace-close")?.focus();
}

export function closeNavigation(): void {
  if (workspaceDrawer.open) workspaceDrawer.close();
}

/** However it was closed, also by Escape. */
function putBack(): void {
  workspaceMenuBtn.ariaExpanded = "false";
  workspaceShell.prepend(workspaceNavigation);
  // Whoever closed it may have led the user on.
  if (document.activeElement !== document.body) return;
  const current = workspaceNavigation.querySelector<HTMLElement>("[aria-current]");
  (workspaceMenuBtn.checkVisibility() ? workspaceMenuBtn : current)?.focus();
}

let marked: Place = HOME;

export function markPlace(place: Place, canGoBack: boolean): void {
  for (const button of workspaceNavigation.querySelectorAll<HTMLElement>("[data-workspace-tab]")) {
    const { workspaceTab = "", workspaceSection } = button.dataset;
    const isHere = isSame(placeOf(workspaceTab, workspaceSection), place);
    button.classList.toggle("active", isHere);
    button.ariaCurrent = isHere ? "page" : null;
  }
  workspaceNavigation
    .querySelector<HTMLButtonElement>("#workspaceBackBtn")
    ?.toggleAttribute("disabled", !canGoBack);
  // What the user opens or closes stays so for as long as he stays.
  if (isSame(place, marked)) return;
  marked = place;
  const group = groupOf(place);
  for (const fold of workspaceNavigation.querySelectorAll("details")) {
    fold.open = fold.dataset.group === group?.label;
  }
}
