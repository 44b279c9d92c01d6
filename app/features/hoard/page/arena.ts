/** Where the waves come: the arena, and the game's own spawners in it. */

import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { ARENA_HERE, type HoardPoint, normalizeHoardHarvestedPoints } from "../shared/index.ts";
import { planState, saveHoardPlanToStorage } from "./plan_state.ts";
import { runState } from "./run_state.ts";

const { hoardArenaSelect, hoardArenaChosen, hoardHarvestStatus } = elementGroup({
  hoardArenaSelect: "select",
  hoardArenaChosen: "span",
  hoardHarvestStatus: "p",
});

const NOT_HARVESTED = "No harvested pads yet — Harvest here, or Start will harvest after the cell is ready.";

const MOST_PLACES = 4;

function formatHoardHarvestStatus(points: readonly HoardPoint[], message: string): string {
  const { length } = points;
  if (!length) return message || NOT_HARVESTED;
  const places = points
    .slice(0, MOST_PLACES)
    .map(({ x, y, z }) => `(${[x, y, z].map(Math.round).join(", ")})`);
  const more = length > MOST_PLACES ? ` +${length - MOST_PLACES} more` : "";
  return `${length} harvested pad(s): ${places.join(" · ")}${more}`;
}

/** `message` says why there are none. */
export function applyHoardHarvestToUi(points: unknown, message = ""): void {
  planState.hoardHarvestedPoints = normalizeHoardHarvestedPoints(points);
  setLine(hoardHarvestStatus, formatHoardHarvestStatus(planState.hoardHarvestedPoints, message));
}

/** While waves run, it is the one in which they do. */
export function syncHoardArenaSelect(): void {
  hoardArenaSelect.value = planState.hoardArena;
  if (!hoardArenaSelect.value) {
    hoardArenaSelect.value = ARENA_HERE;
    planState.hoardArena = ARENA_HERE;
  }
  hoardArenaSelect.disabled = runState.hoardRunning;
  tellArena();
}

function tellArena(): void {
  const [chosen] = hoardArenaSelect.selectedOptions;
  if (chosen) setLine(hoardArenaChosen, originalText(chosen));
}

export function wireArena(): void {
  applyHoardHarvestToUi(planState.hoardHarvestedPoints);
  syncHoardArenaSelect();
  hoardArenaSelect.addEventListener("change", () => {
    planState.hoardArena = hoardArenaSelect.value;
    tellArena();
    // The spawners that were found stand in the other one.
    applyHoardHarvestToUi([]);
    saveHoardPlanToStorage();
  });
}
