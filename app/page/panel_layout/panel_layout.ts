/** The classic layout: in most tabs, the player puts the panels where he wants them. */

import { onClick } from "../controls/clicks.ts";
import { panelsAreShownWith, tabOf } from "../reveal.ts";
import { onTabShown, switchTab } from "../tabs.ts";
import { applyCompactDensity } from "../view/view_preferences.ts";
import { bringToFront, changeItem, detach, itemWith, uncover } from "./arrangement.ts";
import { carryByKeys } from "./carry_by_keys.ts";
import { carryByPointer, type PanelAt } from "./carry_by_pointer.ts";
import { compact } from "./grid.ts";
import { hidePanel, showPanel } from "./panel_list.ts";
import { startTabBar } from "./tab_bar.ts";
import type { LayoutMode } from "./tab_choices.ts";
import { createTabLayout, type TabLayout } from "./tab_layout.ts";
import { showLayoutToast } from "./toast.ts";
import { addToolbar } from "./toolbar.ts";
import { drawViewSections, wireViewSections } from "./view_sections.ts";

/** Of each tab that has been open. */
const layouts = new Map<string, TabLayout>();
const toolbars = new Map<string, () => void>();

const layoutWith = (element: Element): TabLayout | undefined => layouts.get(tabOf(element) ?? "");

function panelAt(element: Element): PanelAt | undefined {
  const panel = element.closest("[data-zorv-item]")?.querySelector<HTMLElement>("[data-zorv-panel]")
    ?.dataset.zorvPanel;
  const layout = layoutWith(element);
  return panel && layout ? { layout, panel } : undefined;
}

/** The spawner shows its set arrangement as long as it does not call itself a tab of panels. */
const openTab = (): HTMLElement | null =>
  document.querySelector<HTMLElement>(".tab-panel.active[data-zorv-layout-tab]");

function drawView(): void {
  const tab = openTab();
  drawViewSections(tab ? layoutWith(tab) : undefined);
}

function showOpenTab(): void {
  const tab = openTab();
  if (tab) (layoutWith(tab) ?? build(tab)).fitWindow();
  drawView();
}

function build(tab: HTMLElement): TabLayout {
  const id = tabOf(tab) ?? "";
  const layout = createTabLayout(id, tab, () => {
    toolbars.get(id)?.();
    drawView();
  });
  layouts.set(id, layout);
  toolbars.set(id, addToolbar(layout));
  return layout;
}

function setTabLayoutMode(layout: TabLayout, mode: LayoutMode): void {
  // The spawner has a set arrangement of its own.
  const ownMode = mode === "fixed" ? "fixed" : "docked";
  const own = document.querySelector<HTMLElement>(`#tab-${layout.id} [data-dev-layout-mode="${ownMode}"]`);
  if (own) own.click();
  else layout.setMode(mode);
}

function activateStackTab({ layout }: PanelAt, panel: string): void {
  layout.change((seen) => changeItem(seen, panel, (item) => ({ ...item, active: panel })));
  // The tabs stand above each of the panels.
  layout
    .holderOf(panel)
    ?.querySelector<HTMLElement>(`[data-panel-id="${CSS.escape(panel)}"]`)
    ?.focus();
}

/** What players click on a panel. */
const panelClicks: Readonly<Record<string, (at: PanelAt, control: HTMLElement) => void>> = {
  // Unfolded, an enlarged one would else lie beneath a neighbour that the player has used meanwhile.
  ".zorv-panel-collapse": ({ layout, panel }) =>
    layout.change((seen) =>
      bringToFront(
        changeItem(seen, panel, (item) => ({ ...item, collapsed: !item.collapsed })),
        panel,
      ),
    ),
  ".zorv-panel-hide": ({ layout, panel }) => hidePanel(layout, panel),
  ".zorv-stack-tab": (at, { dataset }) => activateStackTab(at, dataset.panelId ?? ""),
  ".zorv-stack-pop": ({ layout, panel }) =>
    layout.change((seen, settled) => detach(seen, panel, {}, settled)),
};

const toolbarClicks: Readonly<Record<string, (layout: TabLayout, control: HTMLElement) => void>> = {
  "[data-zorv-layout-mode]": (layout, { dataset }) =>
    setTabLayoutMode(layout, dataset.zorvLayoutMode === "fixed" ? "fixed" : "panels"),
  "[data-zorv-layout-lock]": (layout, { dataset }) => layout.setLocked(dataset.zorvLayoutLock === "locked"),
  ".zorv-layout-compact"(layout) {
    const takeBack = layout.remember();
    layout.change((seen) => ({ ...seen, items: compact(seen.items) }));
    showLayoutToast("The panels have moved together.", takeBack);
  },
  ".zorv-layout-reset": (layout) =>
    showLayoutToast("The panels are where they were at first.", layout.reset()),
};

/** Brings a panel into the player's sight that he has hidden, folded up or stacked. */
function bring(panel: HTMLElement, tab: string): void {
  switchTab(tab);
  const at = panelAt(panel);
  if (!at) return;
  showPanel(at.layout, at.panel);
  at.layout.change((seen) => {
    const item = itemWith(seen, at.panel);
    if (!item || (item.active === at.panel && !item.collapsed)) return seen;
    return changeItem(seen, at.panel, () => ({ ...item, active: at.panel, collapsed: false }));
  });
}

/** Each tab opens at its top, or where the player has left it. */
function keepPlaceInTabs(): void {
  const page = document.querySelector(".tab-shell");
  const openId = () => document.querySelector(".tab-panel.active")?.id ?? "";
  const left = new Map<string, number>();
  page?.addEventListener("scroll", () => left.set(openId(), page.scrollTop));
  onTabShown(() => page?.scrollTo(0, left.get(openId()) ?? 0));
}

/** As long as a window takes to get its new size. */
const RESIZE_MS = 80;

export function startPanelLayout(): void {
  panelsAreShownWith(bring);
  startTabBar(drawView);
  wireViewSections(drawView);
  carryByPointer(panelAt);
  carryByKeys(panelAt);
  for (const [controls, run] of Object.entries(panelClicks)) {
    onClick(controls, (control) => {
      const at = panelAt(control);
      if (at) run(at, control);
    });
  }
  for (const [controls, run] of Object.entries(toolbarClicks)) {
    onClick(controls, (control) => {
      const layout = layoutWith(control);
      if (layout) run(layout, control);
    });
  }
  onClick("[data-zorv-density-mode]", ({ dataset }) =>
    applyCompactDensity(dataset.zorvDensityMode === "compact"),
  );
  onTabShown(showOpenTab);
  keepPlaceInTabs();
  document.addEventListener("zorv-layout-tab", showOpenTab);
  // Another panel may lie over what the player is led to.
  document.addEventListener("zorv-reveal", ({ target }) => {
    const at = target instanceof Element ? panelAt(target) : undefined;
    at?.layout.change((seen) => uncover(seen, at.panel));
  });
  let resized: ReturnType<typeof setTimeout> | undefined;
  window.addEventListener("resize", () => {
    clearTimeout(resized);
    resized = setTimeout(showOpenTab, RESIZE_MS);
  });
  showOpenTab();
}
