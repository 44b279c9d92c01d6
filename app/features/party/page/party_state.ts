import { stateSlice } from "../../../page/state.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import type { Scope } from "./scopes.ts";

export const partyState = stateSlice({
  players: [] as RosterPlayer[],
  hostPlayerIndex: null as number | null,
  /** The player whom the game's commands for one player reach; empty for nobody. */
  selectedTarget: "",
  /** One whom the game is being told to name. */
  pendingTargetValue: "",
  /** One whom the game refused, or never confirmed. */
  unconfirmedTargetValue: "",
  /** Why, for the user; stays until the next pick. */
  targetProblem: "",
  /** Rises with each pick: only the newest one's answer counts. */
  targetSetGeneration: 0,
  /** Whom boosts reach. */
  publicBoostScope: "local" as Scope,
  /** Whom party actions reach: never the host alone. */
  boostTargetScope: "selected" as Scope,
  /** Rises with each run over several players; a run that finds another number was cancelled. */
  scopedRunId: 0,
  scopedRunActive: false,
  /** A list was open when the party changed, and is behind. */
  playerSelectSyncPending: false,
});

/** The run notices at its next step. */
export function cancelScopedRun(): void {
  partyState.scopedRunId++;
  partyState.scopedRunActive = false;
}

/** The game is being told of one player after the other, or of the user's pick: its status lags behind. */
export const isNaming = (): boolean => partyState.pendingTargetValue !== "" || partyState.scopedRunActive;
