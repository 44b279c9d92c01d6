/** From where a mission can be played again. */

import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { PracticeChoice, PracticePreview } from "../shared/index.ts";

/** By preparing the mission in the running game, or by way of the character's save. */
export type ReplayMethod = "live" | "save";

const obstacles: Readonly<Record<ReplayMethod, (choice: PracticeChoice) => string>> = {
  live: ({ blocked_reason: reason }) => textOf(reason),
  save: ({ save_backed_reason: reason, save_backed_supported: isSupported }) =>
    textOf(reason) || (isSupported ? "" : "No reviewed save-backed setup for this section"),
};

export function startingPoints(preview: PracticePreview | undefined, method: ReplayMethod) {
  const choices = preview?.ok === true ? recordsOf(preview.choices) : [];
  const points = choices.map((choice) => ({ choice, reason: obstacles[method](choice) }));
  return {
    points,
    available: points.filter(({ reason }) => !reason).map(({ choice }) => choice),
    unavailable: points.filter(({ reason }) => reason),
  };
}

/** Only a mission's normal opening is sure to work. */
export const isExperimental = ({ index, anchor }: PracticeChoice): boolean =>
  index > 0 || anchor?.recorded === true;

/** Where the players begin; of the mission's own beginning there is nothing to say. */
export function describePoint({ blocked_reason, beginning, anchor }: PracticeChoice): string {
  if (blocked_reason) return blocked_reason;
  if (anchor?.recorded) {
    return `Recorded beginning: ${anchor.map}. Resets progress and reloads the area. Replay gameplay is still experimental; placement requires a loaded, walkable surface.`;
  }
  if (beginning) return "";
  if (anchor) {
    const objective = textOf(anchor.objective).replaceAll("_", " ");
    return `Start: ${anchor.map}, where ${objective} finishes. Moves everyone together.`;
  }
  return "Replay activates this objective and prepares its mission area. Follow the mission waypoint when no precise jump location is available.";
}
