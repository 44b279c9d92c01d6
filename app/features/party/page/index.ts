export { boostOutput } from "./boost_output.ts";
export {
  chooseNamedBoostTarget,
  ensureLocalHostTarget,
  ensureSelectedTarget,
  namedBoostTargetProblem,
  setTarget,
} from "./named_player.ts";
export { partyState } from "./party_state.ts";
export { playerLabel, playerValue } from "./player_target.ts";
export { playersForScope, type Scope, scopeLabel } from "./scopes.ts";
