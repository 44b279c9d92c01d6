import { onClick } from "../controls/clicks.ts";
import { elementGroup } from "../elements.ts";
import {
  applyCompactDensity,
  applyLayoutToolbarVisible,
  applyTextScale,
  applyViewPreferences,
  bumpTextScale,
  loadCompactDensity,
  loadLayoutToolbarVisible,
  loadTextScale,
  TEXT_SCALE_STEP,
} from "./view_preferences.ts";

const { viewTextScale, viewAppOpacity, headerOpacity } = elementGroup({
  viewTextScale: "input",
  viewAppOpacity: "input",
  headerOpacity: "input#appOpacity",
});

const showTextScale = (scale: number): void => {
  viewTextScale.value = String(Math.round(scale * 100));
};

/** The header's slider has the say: it clamps, shows and saves. */
function showOpacity(): void {
  viewAppOpacity.value = headerOpacity.value;
  const label = document.querySelector("[data-zorv-view-opacity-value]");
  if (label) label.textContent = `${headerOpacity.value}%`;
}

export function wireViewMenu(): void {
  applyViewPreferences();
  showTextScale(loadTextScale());

  onClick("[data-text-scale-step]", ({ dataset }) =>
    showTextScale(bumpTextScale(Number(dataset.textScaleStep) * TEXT_SCALE_STEP)),
  );
  viewTextScale.addEventListener("input", () => applyTextScale(Number(viewTextScale.value) / 100));
  onClick("[data-zorv-density-toggle]", () => applyCompactDensity(!loadCompactDensity()));
  onClick("[data-zorv-layout-toolbar-toggle]", () => applyLayoutToolbarVisible(!loadLayoutToolbarVisible()));

  document.querySelector("[data-zorv-view-menu]")?.addEventListener("toggle", showOpacity);
  for (const type of ["input", "change"]) {
    viewAppOpacity.addEventListener(type, () => {
      headerOpacity.value = viewAppOpacity.value;
      headerOpacity.dispatchEvent(new Event(type, { bubbles: true }));
      showOpacity();
    });
  }
}
