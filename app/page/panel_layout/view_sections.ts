/** What the View menu has for the classic layout alone: the tabs of the bar, and the panels of the open one. */

import { html, render } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { isWipNavTab, listedNavTabs, moveNavTab } from "./nav_tabs.ts";
import { panelList } from "./panel_list.ts";
import { changeNavTabs, navTabLabel, navTabs, showNavTab } from "./tab_bar.ts";
import type { TabLayout } from "./tab_layout.ts";

const menu = document.querySelector<HTMLDetailsElement>("[data-zorv-view-menu]");
const host = (name: string) => menu?.querySelector<HTMLElement>(`[data-zorv-view-${name}-host]`);

/** It was opened with Shift: then it also has the tabs that are still in the making. */
let showsWip = false;

const check = (tab: string, isShown: boolean, title: string, label: unknown) => html`
  <label class="check" title=${title}>
    <input type="checkbox" .checked=${live(isShown)} @change=${({ target }: Event) =>
      showNavTab(tab, (target as HTMLInputElement).checked)}>
    ${label}
  </label>
`;

function tabRows() {
  const state = navTabs();
  const listed = listedNavTabs(state);
  const move = (tab: string, direction: 1 | -1) => () => {
    changeNavTabs((state) => moveNavTab(state, tab, direction));
    // The focus goes along: whoever presses again means the same tab.
    const buttons = host("tabs")?.querySelectorAll<HTMLElement>(`[data-nav-tab="${tab}"] button`);
    buttons?.[direction < 0 ? 0 : 1]?.focus();
  };
  return listed.map(
    (tab, at) => html`
      <div class="zorv-view-tab" draggable="true" data-nav-tab=${tab}>
        ${check(tab, !state.hidden.includes(tab), "Show / hide tab", navTabLabel(tab))}
        <button class="plain" title="Move tab left" ?disabled=${at === 0} @click=${move(tab, -1)}>↑</button>
        <button class="plain" title="Move tab right" ?disabled=${at === listed.length - 1} @click=${move(tab, 1)}>↓</button>
      </div>
    `,
  );
}

function wipRows() {
  const { order, hidden } = navTabs();
  return order
    .filter((tab) => showsWip && isWipNavTab(tab))
    .map((tab) =>
      check(
        tab,
        !hidden.includes(tab),
        "Show development tab in the main bar",
        html`<span><span>${navTabLabel(tab)}</span> (WIP)</span>`,
      ),
    );
}

/** Without a layout, the open tab is one page. */
export function drawViewSections(layout: TabLayout | undefined): void {
  if (!menu?.open) return;
  const parts = {
    tabs: tabRows(),
    wip: wipRows(),
    panels: layout ? panelList(layout) : html`<p class="quiet">This tab has no dockable panels.</p>`,
  };
  for (const [name, rows] of Object.entries(parts)) {
    const place = host(name);
    if (place) render(rows, place);
  }
}

export function wireViewSections(draw: () => void): void {
  menu?.querySelector("summary")?.addEventListener("click", ({ shiftKey }) => {
    showsWip = shiftKey;
  });
  menu?.addEventListener("toggle", () => {
    // Next, it may be opened by something else than that click.
    if (!menu.open) showsWip = false;
    draw();
  });
}
