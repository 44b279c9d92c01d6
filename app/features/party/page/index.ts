import { wireListSegments } from "../../../page/controls/list_segments.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { namedView, partyView, spawnAnchorView, wireParty } from "./party.ts";
import { partyState } from "./party_state.ts";
import { playerReadback } from "./readback.ts";
import { wireTargetPickers } from "./target_pickers.ts";
import { wireWhom } from "./whom.ts";

export { playerValue } from "../../../shared/player_value.ts";
export { choiceProblem, namedBoostTargetProblem } from "./chosen_player.ts";
export { memberOf, slotsOf } from "./members.ts";
export { partyState } from "./party_state.ts";
export { keepChoice, suggestPlayer } from "./party_view.ts";
export { labelOfTarget, ME, playerLabel } from "./player_target.ts";
export {
  receiverOf,
  refuseForNamed,
  runAtSpawnPlace,
  slotsNow,
  spawnPlaceProblem,
  toBoostScope,
  toNamedPlayer,
  toNamedPlayerIfAny,
  toPartyScope,
  toSpawnPlace,
  toWhomItIsFor,
} from "./routes.ts";
export { doneFor } from "./run_for_each.ts";
export { boostScopeOf, playersForScope, type Scope, scopeLabel } from "./scopes.ts";
export { currentSpawnAnchor, spawnPlaceInWords } from "./spawn_anchor.ts";
export { spokenLabel } from "./spoken_label.ts";
export { syncTargets } from "./target_pickers.ts";
export { boldNames, namesReached, nearWhom, tellFirst, tellWhom } from "./whom.ts";

export const party: PageFeature = {
  name: "party",
  wire() {
    wireTargetPickers();
    wireWhom();
    wireParty();
    wireListSegments();
  },
  statusViews: [partyView, namedView, spawnAnchorView, playerReadback],
  // A run over several players wants to know early who has left.
  jobs: [{ isActive: () => partyState.scopedRunActive }],
};
