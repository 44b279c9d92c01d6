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
const MOST_SHOWN = 4;

const placeOf = ({ x, y, z }: HoardPoint): string => `(${[x, y, z].map(Math.round).join(", ")})`;

function formatHoardHarvestStatus(points: readonly HoardPoint[], message: string): string {
  if (!points.length) return message || NOT_HARVESTED;
  const shown = points.slice(0, MOST_SHOWN).map(placeOf).join(" · ");
  const more = points.length > MOST_SHOWN ? ` +${points.length - MOST_SHOWN} more` : "";
  return `${points.length} harvested pad(s): ${shown}${more}`;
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
