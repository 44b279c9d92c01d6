/** The main tab bar in the order that the player gives it, there or in the View menu. */

import { originalText } from "../language/page_translator.ts";
import { switchTab, tabState } from "../tabs.ts";
import {
  dropNavTab,
  loadNavTabsState,
  type NavTabsState,
  saveNavTabsState,
  setNavTabHidden,
} from "./nav_tabs.ts";

const bar = document.querySelector(".tab-bar");
const buttons = () => [...(bar?.querySelectorAll<HTMLElement>("[data-tab]") ?? [])];

/** A tab in which nothing is built yet stays out of everything. */
const holdsSomething = ({ dataset }: HTMLElement): boolean =>
  document.querySelector(
    `#tab-${dataset.tab} > :is(:not([data-zorv-panel], :empty), [data-zorv-panel]:has(> h2 + *))`,
  ) !== null;

let known: readonly HTMLElement[] = [];

export const navTabLabel = (tab: string): string =>
  known.filter(({ dataset }) => dataset.tab === tab).map(originalText)[0] ?? tab;

export const navTabs = (): NavTabsState => loadNavTabsState(known.map(({ dataset }) => dataset.tab ?? ""));

function apply({ order, hidden }: NavTabsState): void {
  const placed = order.flatMap((tab) => known.find(({ dataset }) => dataset.tab === tab) ?? []);
  // Taken out, a button would lose the focus.
  const now = buttons().filter((button) => known.includes(button));
  if (placed.some((button, at) => button !== now[at])) {
    bar?.append(...placed);
  }
  for (const button of placed) {
    const isHidden = hidden.includes(button.dataset.tab ?? "");
    button.hidden = isHidden;
    button.classList.toggle("zorv-nav-tab-hidden", isHidden);
  }
}

let onChange = (): void => {};

export function changeNavTabs(change: (state: NavTabsState) => NavTabsState): void {
  saveNavTabsState(change(navTabs()));
  apply(navTabs());
  onChange();
}

export function showNavTab(tab: string, isShown: boolean): void {
  changeNavTabs((state) => setNavTabHidden(state, tab, !isShown));
  const active = tabState.activeTab || "boosting";
  if (isShown || tab !== active || !navTabs().hidden.includes(tab)) return;
  switchTab(buttons().find(({ hidden }) => !hidden)?.dataset.tab ?? "boosting");
}

/** In the bar and in the View menu. */
const DRAGGED = "[data-nav-tab]";
/** Any field would take it as text. */
const DRAGGED_TYPE = "application/x-zorv-tab";

const tabAt = ({ target }: Event): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>(DRAGGED) : null;

function markUnder(under: HTMLElement | null): void {
  for (const marked of document.querySelectorAll(".zorv-nav-drag-over"))
    marked.classList.remove("zorv-nav-drag-over");
  under?.classList.add("zorv-nav-drag-over");
}

function wireDragging(): void {
  document.addEventListener("dragstart", (event) => {
    const dragged = tabAt(event);
    if (!dragged || !event.dataTransfer) return;
    event.dataTransfer.setData(DRAGGED_TYPE, dragged.dataset.navTab ?? "");
    event.dataTransfer.effectAllowed = "move";
    dragged.classList.add("zorv-nav-dragging");
  });
  document.addEventListener("dragover", (event) => {
    const under = tabAt(event);
    if (under) event.preventDefault();
    markUnder(under);
  });
  document.addEventListener("drop", (event) => {
    const under = tabAt(event);
    if (!under) return;
    event.preventDefault();
    const dragged = event.dataTransfer?.getData(DRAGGED_TYPE) ?? "";
    changeNavTabs((state) => dropNavTab(state, dragged, under.dataset.navTab ?? ""));
  });
  document.addEventListener("dragend", () => {
    markUnder(null);
    document.querySelector(".zorv-nav-dragging")?.classList.remove("zorv-nav-dragging");
  });
}

/** Calls back after each change, whoever makes it. */
export function startTabBar(changed: () => void): void {
  onChange = changed;
  known = buttons().filter(holdsSomething);
  for (const button of known) {
    button.draggable = true;
    button.dataset.navTab = button.dataset.tab;
  }
  changeNavTabs((state) => state);
  wireDragging();
  // Most mice have one wheel.
  bar?.addEventListener("wheel", (event) => bar.scrollBy((event as WheelEvent).deltaY, 0), { passive: true });
}
