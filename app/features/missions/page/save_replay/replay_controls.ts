/** Which controls of the replay by way of the save can be used, and what the player reads beside them. */

import { type ReplayStatus, runPhases } from "../../../mission_replay/shared/index.ts";
import type { ControlState, MissionView } from "../control_states.ts";

export interface SaveReplayState {
  status: ReplayStatus;
  /** What a click has asked for is on its way. */
  isPending: boolean;
  /** A run holds the game, or is about to. */
  isLocked: boolean;
  view: MissionView;
  /** The player replays by way of the save, not in the running game. */
  isSaveMethod: boolean;
  /** The one that can be replayed; empty while none is chosen. */
  mission: string;
  /** Where it can be taken up. */
  checkpoint: number | undefined;
  /** The player agrees that the lobby's progress changes. */
  isAcknowledged: boolean;
  /** The panel works on something else, or reads what can be chosen. */
  isBusy: boolean;
  /** Another run needs the character, and has to end first. */
  hasOpenRun: boolean;
  hasBookmark: boolean;
  /** A save from before some replay can be chosen. */
  hasBackup: boolean;
  /** The names of the others in the lobby; empty when the player is alone. */
  guests: string;
}

export function saveReplayControls(state: SaveReplayState) {
  const { status, isPending, isSaveMethod, isAcknowledged, isBusy, checkpoint, guests } = state;
  const { active, backupAvailable } = status;
  const isHeld = isPending || active;
  const mayNotStart = isHeld || state.hasOpenRun || !isAcknowledged || guests !== "";
  const isIdle = status.state === "idle";
  // In its own view, the run tells of itself.
  const isSeen = state.view === "practice" && isSaveMethod;
  return {
    missionReplayLock: { hidden: !state.isLocked || isSeen },
    missionReplayLockStop: { disabled: isPending },

    missionReplayMethod: { disabled: isHeld },
    missionReplayFog: { disabled: isHeld },
    missionReplayFogOptions: { hidden: !isSaveMethod },
    missionPracticeStatus: { hidden: isSaveMethod },
    missionReplayGuests: { hidden: !isSaveMethod || !guests },
    missionReplayGuestNames: { label: guests },

    missionSaveReplayControls: { hidden: !isSaveMethod || (isIdle && status.ok && !isPending) },
    missionSaveReplayProgress: { hidden: !active || !status.ok },
    missionSaveReplayAdvice: { hidden: !active || status.ok },
    missionSaveReplayKept: { hidden: !active || status.ok || !backupAvailable },
    missionSaveReplayStop: { hidden: !active, disabled: isPending },
    missionSaveReplayCheck: { hidden: !active },
    missionSaveReplayPicker: { disabled: isPending },
    missionSaveReplayBackup: { disabled: isPending || !(backupAvailable || state.hasBackup) },
    missionSaveReplayRestore: { disabled: isHeld || !state.hasBackup },

    missionBookmarks: { hidden: !isSaveMethod },
    missionBookmarkSave: { disabled: isHeld },
    missionBookmarkHint: { hidden: isHeld || isAcknowledged || !state.hasBookmark },
    missionBookmarkReplay: { disabled: mayNotStart || !state.hasBookmark },

    // The same button and list serve both methods.
    ...(isSaveMethod && {
      missionPracticeBtn: {
        label: "Start save-backed replay",
        disabled: mayNotStart || isBusy || checkpoint === undefined,
      },
      missionPracticeNote: { label: noteFor(state) },
      missionPracticeSelect: { disabled: isHeld || isBusy || checkpoint === undefined },
    }),
  } satisfies Record<string, ControlState>;
}

/** Where the player comes out, or why he can't get there. */
function noteFor({ mission, checkpoint }: SaveReplayState): string {
  if (!mission) {
    return "Choose one mission above, then its beginning or a main objective. Replay requires a solo lobby and a second existing character.";
  }
  if (checkpoint === undefined) {
    return "This starting point has no resolved native map/station or requires DLC access. You can also save a mission-state bookmark while playing a readable mission.";
  }
  return "Solo lobby only; visitors must leave before replay. Requires a second existing character. Reloads the selected mission and map, then uses its starting waypoint or native spawn station. Generated encounters remain experimental.";
}

/** The player now looks at another mission than the one that he has replayed. */
export const isPrevious = ({ status, mission, checkpoint }: SaveReplayState): boolean =>
  status.state === "ready" && (status.mission !== mission || status.checkpoint !== checkpoint);

/** From 0 to 1; undefined for a phase that is no part of the way. */
export function progressOf({ state }: ReplayStatus): number | undefined {
  const at = runPhases.indexOf(state as (typeof runPhases)[number]);
  return at < 0 ? undefined : at / (runPhases.length - 1);
}
