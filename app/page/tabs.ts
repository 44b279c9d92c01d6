import { createListeners } from "../shared/listeners.ts";
import { attempt } from "./attempt.ts";
import { onClick } from "./controls/clicks.ts";
import { stateSlice } from "./state.ts";

export const tabState = stateSlice({
  /** Empty until the first switch. */
  activeTab: "",
});

/** Whoever only passes through pages, or comes right back, has no use for it. */
const SETTLED_MS = 5000;
/** While its memory is freed, the page answers nobody for a moment: the player has to have paused. */
const STIRS = ["pointermove", "pointerdown", "wheel", "keydown"] as const;

const listeners = createListeners<"shown", string>();

/**
 * Tells of each switch, also of one to the tab that is already shown. The tab with which the page opens is not
 * switched to.
 */
export const onTabShown = (listener: (tab: string) => unknown): (() => void) =>
  listeners.on("shown", (tab) => void attempt(`tab ${tab} failed`, () => listener(tab)));

/** The only way to another tab. */
export function switchTab(tab: string): void {
  tabState.activeTab = tab;
  for (const button of document.querySelectorAll<HTMLElement>(".tab-bar [data-tab]")) {
    const isShown = button.dataset.tab === tab;
    button.classList.toggle("active", isShown);
    if (isShown) button.setAttribute("aria-current", "page");
    else button.removeAttribute("aria-current");
    if (isShown && !button.hidden) {
      requestAnimationFrame(() => {
        button.scrollIntoView({ behavior: "smooth", block: "nearest", inline: "nearest" });
      });
    }
  }
  for (const panel of document.querySelectorAll(".tab-panel")) {
    panel.classList.toggle("active", panel.id === `tab-${tab}`);
  }
  listeners.tell("shown", tab);
}

let settled: number | undefined;

function freeMemoryLater(): void {
  clearTimeout(settled);
  settled = window.setTimeout(freeMemory, SETTLED_MS);
}

function freeMemory(): void {
  for (const stir of STIRS) window.removeEventListener(stir, freeMemoryLater, true);
  void zorv.freeMemory();
}

export function wireTabs(): void {
  onClick(".tab-bar [data-tab]", (button) => switchTab(button.dataset.tab ?? ""));
  onTabShown(() => {
    freeMemoryLater();
    for (const stir of STIRS)
      window.addEventListener(stir, freeMemoryLater, { capture: true, passive: true });
  });
}
