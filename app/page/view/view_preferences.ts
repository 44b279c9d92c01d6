/**
 * How the whole page looks: the size of its text, how tightly it is set, whether the panels' layout toolbars show.
 * Style sheets read the marks that these leave on the page; nothing is drawn again for them.
 */

import { markChosen } from "../controls/buttons.ts";
import { readStored, store } from "../kept/page_storage.ts";

const TEXT_SCALE_KEY = "zorv.uiTextScale";
const DENSITY_KEY = "zorv.uiDensity.v1";
const TOOLBAR_KEY = "zorv.layoutToolbar.visible.v1";

const TEXT_SCALE_MIN = 0.85;
const TEXT_SCALE_MAX = 1.4;
export const TEXT_SCALE_STEP = 0.05;

/** One of the twelve sizes; what is no number counts as the normal one. */
export function clampTextScale(value: unknown): number {
  const scale = Number.parseFloat(String(value));
  if (!Number.isFinite(scale)) return 1;
  // In hundredths, since steps of 0.05 don't add up.
  const rounded = (Math.round(scale / TEXT_SCALE_STEP) * 5) / 100;
  return Math.min(Math.max(rounded, TEXT_SCALE_MIN), TEXT_SCALE_MAX);
}

export const loadTextScale = (): number => clampTextScale(readStored(TEXT_SCALE_KEY) ?? 1);
export const loadCompactDensity = (): boolean => readStored(DENSITY_KEY) === "compact";
export const loadLayoutToolbarVisible = (): boolean => readStored(TOOLBAR_KEY) === "1";

const inPercent = (scale: number): string => `${Math.round(scale * 100)}%`;

export function applyTextScale(value: unknown): number {
  const scale = clampTextScale(value);
  document.documentElement.style.setProperty("--zorv-text-scale", String(scale));
  store(TEXT_SCALE_KEY, String(scale));
  const label = document.querySelector("[data-zorv-text-scale-value]");
  if (label) label.textContent = inPercent(scale);
  return scale;
}

export const bumpTextScale = (delta: number): number => applyTextScale(loadTextScale() + delta);

export function applyCompactDensity(compact: boolean): boolean {
  document.body.classList.toggle("zorv-density-compact", compact);
  const density = compact ? "compact" : "comfortable";
  store(DENSITY_KEY, density);
  for (const toggle of document.querySelectorAll<HTMLElement>("[data-zorv-density-toggle]")) {
    toggle.textContent = compact ? "Compact spacing: On" : "Compact spacing: Off";
    toggle.title = compact
      ? "Use comfortable panel and control spacing"
      : "Tighten panel, page, and control spacing";
    toggle.ariaPressed = String(compact);
  }
  markChosen("data-zorv-density-mode", density);
  return compact;
}

export function applyLayoutToolbarVisible(visible: boolean): boolean {
  document.documentElement.classList.toggle("zorv-show-layout-toolbar", visible);
  store(TOOLBAR_KEY, visible ? "1" : "0");
  for (const toggle of document.querySelectorAll<HTMLElement>("[data-zorv-layout-toolbar-toggle]")) {
    toggle.textContent = visible ? "Layout toolbar: On" : "Layout toolbar: Off";
    toggle.ariaPressed = String(visible);
  }
  return visible;
}

export function applyViewPreferences(): void {
  applyTextScale(loadTextScale());
  applyCompactDensity(loadCompactDensity());
  applyLayoutToolbarVisible(loadLayoutToolbarVisible());
}
