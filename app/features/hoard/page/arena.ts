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

const NOT_HARVESTED = "No spawn points yet. Find them here, or Start finds them once the arena is there.";

const formatHoardHarvestStatus = ({ length }: readonly HoardPoint[], message: string): string =>
  length ? `Spawn points: ${length}` : message || NOT_HARVESTED;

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
