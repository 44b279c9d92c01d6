/** The first page: every group of tools, with its first few. */

import { html, nothing, render } from "lit-html";
import { routeButtons } from "./route_button.ts";
import { groups, type WorkspaceGroup } from "./routes.ts";

/** The others are folded. */
const FIRST_FEW = 3;
/** A group of more than this takes the place of two. */
const MANY = 8;

function tile({ label, icon: picture, routes }: WorkspaceGroup) {
  const more = routes.slice(FIRST_FEW);
  return html`<section class=${routes.length > MANY ? "wide" : ""}>
    <img src="/art/${picture}.svg" alt="" decoding="async">
    <h3>${label}</h3>
    <div class="links">${routeButtons(routes.slice(0, FIRST_FEW))}</div>
    ${
      more.length
        ? html`<details>
            <summary>${`More tools (${more.length})`}</summary>
            <div class="links">${routeButtons(more)}</div>
          </details>`
        : nothing
    }
  </section>`;
}

export function drawHome(): void {
  const panel = document.querySelector<HTMLElement>('[data-zorv-panel="boost-essentials"]');
  if (!panel) return;
  panel.dataset.zorvTitle = "Home";
  panel.dataset.searchAliases = "home|start|tools";
  panel.classList.add("home");
  panel.replaceChildren();
  render(
    html`
      <header class="head">
        <h2>What would you like to do?</h2>
        <p>Choose a task below, or search for any control with Ctrl+K. Each tool keeps its own targeting and results beside its controls.</p>
      </header>
      <div class="workspace-home-grid">${groups.map(tile)}</div>
    `,
    panel,
  );
}
