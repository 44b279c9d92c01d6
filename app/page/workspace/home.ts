/** The first page: every group of tools, with its first few. */

import { html, render } from "lit-html";
import { icon } from "./icons.ts";
import { routeButtons } from "./route_button.ts";
import { groups, type WorkspaceGroup } from "./routes.ts";

/** The others are folded. */
const FIRST_FEW = 3;

const card = ({ label, icon: picture, routes }: WorkspaceGroup) => {
  const more = routes.slice(FIRST_FEW);
  return html`<section>
    <h3>${icon(picture)}${label}</h3>
    ${routeButtons(routes.slice(0, FIRST_FEW))}
    ${
      more.length
        ? html`<details>
            <summary>${`More tools (${more.length})`}</summary>
            ${routeButtons(more)}
          </details>`
        : ""
    }
  </section>`;
};

export function drawHome(): void {
  const panel = document.querySelector<HTMLElement>('[data-zorv-panel="boost-essentials"]');
  if (!panel) return;
  panel.dataset.zorvTitle = "Home";
  panel.dataset.searchAliases = "home|start|tools";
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
