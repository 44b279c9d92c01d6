/** Above the panels of a tab, for whoever arranges them: View → Layout toolbar. */

import { html, render } from "lit-html";
import { closeLikeMenu } from "../controls/close_like_menu.ts";
import { applyCompactDensity, loadCompactDensity } from "../view/view_preferences.ts";
import { panelList } from "./panel_list.ts";
import type { LayoutMode } from "./tab_choices.ts";
import type { TabLayout } from "./tab_layout.ts";

const PANELS_MODE_HINT = "Arrange panels · drag titles, resize edges, or stack by dropping in the center.";
const LOCKED_MODE_HINT = "Layout locked · Unlock Arrange to drag or resize panels.";
const FIXED_MODE_HINT =
  "Fixed page · panels sit in a set arrangement. Switch to Panels to drag, resize, or stack.";

interface Choice {
  value: string;
  text: string;
  title: string;
}

const modes: readonly (Choice & { value: LayoutMode })[] = [
  {
    value: "fixed",
    text: "Fixed",
    title: "Fixed page — panels sit in a set arrangement, nothing to drag",
  },
  {
    value: "panels",
    text: "Panels",
    title: "Dockable panels — drag, resize, stack, and save your own layout",
  },
];

const locks: readonly Choice[] = [
  { value: "unlocked", text: "Unlocked", title: "Drag and resize panels" },
  { value: "locked", text: "Locked", title: "Lock panels in place — they stay put until you unlock" },
];

const look = (isChosen: boolean): string => (isChosen ? "active" : "");

function toolbar(layout: TabLayout) {
  const mode = layout.mode();
  const isLocked = layout.isLocked();
  const hint = isLocked ? LOCKED_MODE_HINT : PANELS_MODE_HINT;
  return html`
    <div class="zorv-layout-toolbar" data-zorv-mode=${mode}>
      <p class="zorv-layout-hint" title="Drag panel titles to move · drop in a panel center to stack · resize edges">${mode === "fixed" ? FIXED_MODE_HINT : hint}</p>
      <div class="zorv-layout-toolbar-actions">
        <span class="zorv-mode-switch">Layout
          <fieldset class="segments" aria-label="Tab layout mode">
            ${modes.map(
              ({ value, text, title }) =>
                html`<button data-zorv-layout-mode=${value} class=${look(value === mode)} aria-pressed=${value === mode} title=${title}>${text}</button>`,
            )}
          </fieldset>
        </span>
        <span class="zorv-mode-switch">Spacing
          <fieldset class="segments" aria-label="Panel spacing">
            <button data-zorv-density-mode="comfortable">Comfortable</button>
            <button data-zorv-density-mode="compact">Compact</button>
          </fieldset>
        </span>
        <span class="zorv-mode-switch zorv-layout-lock-switch">Arrange
          <fieldset class="segments" aria-label="Lock panel positions">
            ${locks.map(({ value, text, title }) => {
              const isChosen = (value === "locked") === isLocked;
              return html`<button data-zorv-layout-lock=${value} class=${look(isChosen)} aria-pressed=${isChosen} title=${title}>${text}</button>`;
            })}
          </fieldset>
        </span>
        <details class="zorv-panels-menu">
          <summary>Panels</summary>
          <div class="zorv-panels-menu-body" data-zorv-panels-menu>
            <p class="quiet">Checked = visible. Uncheck to hide; re-check to restore.</p>
            ${panelList(layout)}
          </div>
        </details>
        <button class="plain" data-tour=${layout.id} title=${layout.id === "quick-menu" ? "Full Quick Menu setup (in-game dock + this tab)" : "Short tips for this tab"}>Walkthrough</button>
        <button class="plain zorv-layout-compact" title="Compact panels, fill gaps, and clear overlaps" ?disabled=${isLocked}>Compact</button>
        <button class="plain zorv-layout-reset" title="Restore default layout">Reset layout</button>
      </div>
    </div>
  `;
}

/** Gives what draws it again. */
export function addToolbar(layout: TabLayout): () => void {
  const host = document.createElement("div");
  host.className = "zorv-layout-toolbar-host";
  host.dataset.zorvLayoutToolbarHost = "";
  layout.root.before(host);
  const draw = () => render(toolbar(layout), host);
  draw();
  applyCompactDensity(loadCompactDensity());
  const menu = host.querySelector("details");
  if (menu) closeLikeMenu(menu);
  return draw;
}
