/** What can be done with the missions that the player has chosen. */

import { numberOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { MissionEntry, MissionPreview } from "../shared/index.ts";

/** The game takes these as a whole, and looks again at what is locked while others get done. */
const CATEGORIES: readonly unknown[] = ["story", "sides", "dlc", "all"];

/** Nothing is completed in these, but the map and the stations are changed. */
export const MAP_SCOPES: readonly unknown[] = ["map_locations", "travel_stations", "travel_requirements"];

/** The game never lets these two be completed: they are listed apart, and no run waits for them. */
const NEVER_AVAILABLE: readonly string[] = ["Mission_Micro_BackMcCrackyPt2", "Mission_Micro_BackMcCrackyPt3"];

export function splitCoverage(missions: readonly MissionEntry[]) {
  const isNever = ({ name, state }: MissionEntry) =>
    state === "unavailable" && NEVER_AVAILABLE.includes(name);
  return {
    unavailable: missions.filter(isNever),
    remaining: missions.filter((mission) => !isNever(mission)),
  };
}

export const missionsIn = (preview: MissionPreview | undefined): MissionEntry[] =>
  preview?.ok === true ? recordsOf(preview.missions) : [];

export const isCategory = (preview: MissionPreview | undefined): boolean =>
  CATEGORIES.includes(preview?.selection_scope);

/** Those that a run would take. */
export const runnableIn = (preview: MissionPreview | undefined): MissionEntry[] =>
  missionsIn(preview).filter((mission) =>
    isCategory(preview) ? mission.excluded !== true : !mission.blocked_reason,
  );

/** Those that can get done by it. */
export const completableIn = (preview: MissionPreview | undefined): MissionEntry[] =>
  splitCoverage(runnableIn(preview)).remaining;

/** The host would play some of them anew: nobody means that who has not been asked for it. */
export const takesBackHostProgress = (preview: MissionPreview | undefined): boolean =>
  runnableIn(preview).some(({ resets_host_completion }) => resets_host_completion === true);

/** Zero without a limit. */
export const mostIn = (preview: MissionPreview | undefined): number => numberOf(preview?.max_batch) ?? 0;

/** What the game is told to work on. */
export function startScope({ selection_scope: selection, scope }: MissionPreview): string {
  if (selection === "bounty" || CATEGORIES.includes(selection)) return textOf(selection);
  return MAP_SCOPES.includes(scope) ? textOf(scope) : "named";
}

/** One mission says it all by its own line. */
export function selectionSummary(preview: MissionPreview): string {
  const entries = missionsIn(preview).length;
  const runnable = runnableIn(preview).length;
  if (isCategory(preview)) {
    const excluded = numberOf(preview.excluded_total) ?? 0;
    return `${entries} catalog entries: ${runnable} queued, including locked missions to recheck as progress unlocks them; ${excluded} repeatable or unused entries excluded from automatic completion.`;
  }
  if (entries < 2) return entries ? "" : textOf(preview.message);
  return `${runnable} entries ready; ${entries - runnable} unavailable entries will be skipped. Review shared-progress options before running.`;
}
