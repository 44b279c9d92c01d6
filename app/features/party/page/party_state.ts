import { stateSlice } from "../../../page/state.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import type { Scope } from "./scopes.ts";

export const partyState = stateSlice({
  players: [] as RosterPlayer[],
  hostPlayerIndex: null as number | null,
  /** The chosen player, whom the page calls the named one; empty for nobody. */
  selectedTarget: "",
  /** The last one who was: while the game loads a map, nobody is named. Empty once the user has chosen nobody. */
  lastTarget: "",
  /** One whom the game is being told to name. */
  pendingTargetValue: "",
  /** Until it has answered, its status says nothing of the user's choice. */
  isPickOpen: false,
  /** One whom the game refused, or never confirmed. */
  unconfirmedTargetValue: "",
  /** Why, for the user; stays until the next pick. */
  targetProblem: "",
  /** Rises with each pick: only the newest one's answer counts. */
  targetSetGeneration: 0,
  /** When a phone or the game's own menu last named another one than the user had. */
  takenOverAt: Number.NEGATIVE_INFINITY,
  /** Whom boosts reach. */
  publicBoostScope: "local" as Scope,
  /** Whom party actions reach, not boosts: never the host alone. */
  boostTargetScope: "selected" as Scope,
  /** Rises with each run over several players; a run that finds another number was cancelled. */
  scopedRunId: 0,
  scopedRunActive: false,
  /** A list was open when the party changed, and is behind. */
  playerSelectSyncPending: false,
});
