/**
 * In the classic layout, the player has the spawner's controls in a set arrangement or in panels of their own. There is
 * one of each control: it moves to its place in the arrangement that is shown.
 */

import { markChosen } from "../../../page/controls/buttons.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { readStored, store } from "../../../page/kept/page_storage.ts";
import { workspaceEnabled } from "../../../page/workspace/workspace.ts";
import { keepRoomForSpawner } from "./spawner_pins.ts";

const DEV_SPAWNER_LAYOUT_KEY = "zorv.devSpawner.layoutMode";

function applyDevSpawnerLayoutMode(mode: string): void {
  for (const panel of document.querySelectorAll<HTMLElement>("[data-dev-shell]")) {
    panel.hidden = panel.dataset.devShell !== mode;
  }
  for (const part of document.querySelectorAll<HTMLElement>("[data-dev-part]")) {
    document
      .querySelector(`[data-dev-shell="${mode}"] [data-dev-host="${part.dataset.devPart}"]`)
      ?.append(part);
  }
  markChosen("data-dev-layout-mode", mode);
  keepRoomForSpawner();
  const tab = document.getElementById("tab-dev-spawner");
  // The player arranges the panels as those of other tabs.
  tab?.toggleAttribute("data-zorv-layout-tab", mode === "docked");
  tab?.dispatchEvent(new Event("zorv-layout-tab", { bubbles: true }));
}

export function wireLayoutMode(): void {
  if (workspaceEnabled) return;
  if (readStored(DEV_SPAWNER_LAYOUT_KEY) === "docked") applyDevSpawnerLayoutMode("docked");
  // Whoever is there already would lose his place in the list.
  onClick('[data-dev-layout-mode]:not([aria-pressed="true"])', ({ dataset }) => {
    const mode = dataset.devLayoutMode === "docked" ? "docked" : "fixed";
    store(DEV_SPAWNER_LAYOUT_KEY, mode);
    applyDevSpawnerLayoutMode(mode);
  });
}
