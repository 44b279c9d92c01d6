import { basename } from "node:path";
import type { Phase } from "../shared/phases.ts";
import type { ReplayStatus } from "../shared/save_replay.ts";
import { isActive, type ReplayRun } from "./replay_run.ts";

export const LOAD_ORIGINAL = "Load your original character through the in-game picker.";

/** What the player reads in each phase. */
export const phaseTexts = {
  await_other:
    "In the game picker, choose another existing character. Your original save will only be edited after it unloads.",
  await_original: "In the game picker, select your original character. The backed-up save edit is installed.",
  await_other_refresh:
    "The encounter needs a character refresh. Choose another existing character once more.",
  await_original_refresh: "Select your original character again to finish loading the mission state.",
  locating: "Locating and backing up the unloaded character save…",
  travel_wait: "Waiting for the mission map to finish loading…",
  station_wait: "Checking arrival at the selected nearby respawn station…",
  station_placement_wait: "Checking the corrected respawn station arrival…",
  boundary_wait: "Checking that the game read the edited objective state…",
  boundary_refresh_wait: "Checking the objective state after the character refresh…",
  placement_initial_wait: "Checking normal movement at the recorded beginning…",
  placement_final_wait: "Checking normal movement after the character refresh…",
  placement_initial_gate: "Waiting for the recorded starting area to finish loading…",
  placement_final_gate: "Waiting for the refreshed starting area to finish loading…",
  encounter_wait: "Waiting for the selected encounter to initialize…",
  track: "Restoring the selected mission on the HUD…",
  ready:
    "Replay ready — experimental. The selected encounter is active; normal combat and broader mission coverage remain under test.",
  uncertain: "An action result is unknown. Check status to reconcile it; it will not be resent.",
  stopped: "Replay stopped. Applied changes and the original backup are retained.",
  restored: `The pre-replay backup is restored. ${LOAD_ORIGINAL}`,
  interrupted: "The game session changed. Automatic replay stopped; the backup is retained.",
} satisfies Partial<Record<Phase, string>>;

/** Where the mission goes on. */
function readyText({ spec, placementFallback }: ReplayRun): string {
  const isBookmark = spec?.kind === "bookmark";
  if (!isBookmark && spec?.kind !== "selection") return phaseTexts.ready;
  let lead = isBookmark
    ? "Bookmarked mission state loaded at the saved point."
    : "Mission state loaded at the selected section’s starting waypoint.";
  if (spec.section.placement === "native") {
    lead = "Saved mission state loaded using the game’s respawn point.";
  }
  if (placementFallback) {
    lead =
      "Mission state loaded at the native spawn station; the starting waypoint could not be safely placed.";
  }
  return `${lead} Encounter behavior remains experimental.`;
}

function messageOfRun(run: ReplayRun): string {
  const { error, automatic, phase } = run;
  if (error) return error;
  if (automatic && phase.startsWith("await_")) return "Reloading the character automatically…";
  if (phase === "ready") return readyText(run);
  const texts: Partial<Record<Phase, string>> = phaseTexts;
  return texts[phase] ?? "Preparing save-backed replay…";
}

/** `problem`: why nothing is known of the last run. */
export function viewOf(run: ReplayRun | undefined, problem: string): ReplayStatus {
  if (!run) {
    const message = problem
      ? `The record of the last replay can't be read: ${problem}. The backups that it made are still there.`
      : "No save-backed replay is running.";
    return { ok: !problem, state: "idle", active: false, message };
  }
  const { id, phase, checkpoint, mission, file, automatic } = run;
  return {
    ok: !["failed", "uncertain", "interrupted"].includes(phase),
    id,
    state: phase,
    message: messageOfRun(run),
    checkpoint,
    mission,
    active: isActive(run),
    backupAvailable: run.backupVerified === true,
    saveName: file === undefined ? null : basename(file),
    experimental: true,
    backgroundLoading: automatic,
  };
}
