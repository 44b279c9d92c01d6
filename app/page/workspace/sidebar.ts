import { html, render } from "lit-html";
import { icon } from "./icons.ts";
import { HOME } from "./navigation.ts";
import { routeButton } from "./route_button.ts";
import { groups, type WorkspaceGroup } from "./routes.ts";

const buttons = (routes: WorkspaceGroup["routes"]) =>
  routes.map(({ label, tab, section }) => routeButton(label, tab, section));

export function drawSidebar(place: HTMLElement): void {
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
              ${buttons(routes)}
            </details>`,
        )}
      </nav>
      <p class="workspace-sidebar-hint">Search all tools with Ctrl+K. App → View has text size and spacing.</p>
    `,
    place,
  );
}

/** So many tools of a group stand on Home; the others are folded. */
const FIRST_FEW = 3;

const card = ({ label, icon: picture, routes }: WorkspaceGroup) => {
  const more = routes.slice(FIRST_FEW);
  return html`<section>
    <h3>${icon(picture)}${label}</h3>
    ${buttons(routes.slice(0, FIRST_FEW))}
    ${
      more.length
        ? html`<details>
            <summary>${`More tools (${more.length})`}</summary>
            ${buttons(more)}
          </details>`
        : ""
    }
  </section>`;
};

export function drawHome(): void {
  const panel = document.querySelector<HTMLElement>('[data-zorv-panel="boost-essentials"]');
  if (!panel) return;
  panel.dataset.zorvTitle = "Home";
  panel.replaceChildren();
  render(
    html`
      <h2>What would you like to do?</h2>
      <p class="quiet">Choose a task below, or search for any control with Ctrl+K. Each tool keeps its own targeting and results beside its controls.</p>
      <div class="workspace-home-grid">${groups.map(card)}</div>
    `,
    panel,
  );
}
