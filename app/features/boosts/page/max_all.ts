/** Everything at once, for all players of the scope in one command: it names them itself. */

import type { PressedCommand } from "../../../page/actions/action_buttons.ts";
import { type ActionResult, type Command, outcomeOf, refuse, toGame } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { messageIn, unwrapActionData } from "../../../page/game/replies.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import {
  doneFor,
  memberOf,
  partyState,
  playersForScope,
  playerValue,
  refuseForNamed,
  type Scope,
  scopeLabel,
  slotsNow,
  slotsOf,
  spokenLabel,
} from "../../party/page/index.ts";

const batch = stateSlice({ maxAllRunActive: false });

const NOBODY = {
  selected: "Choose a named player who is currently in the session.",
  nonhost: "No non-host party players found. Refresh Status while others are loaded in.",
  all: "No party players found. Refresh Status first.",
  local: "No party players found. Refresh Status first.",
};

/** The game works on one player after the other. */
const waitFor = (players: number): number => Math.min(45_000 + 20_000 * players, 180_000);

async function sendToAll(command: Command, scope: Scope, selectedTarget: string): Promise<ActionResult> {
  if (batch.maxAllRunActive) return refuse(command, "Max All is already running.");
  const refusal = scope === "selected" && refuseForNamed(command, selectedTarget);
  if (refusal) return refusal;
  const players = playersForScope(scope, { ...partyState, selectedTarget });
  if (!players.length) return refuse(command, NOBODY[scope]);
  // Until its turn they may leave, or change their slots.
  const members = players.map((player) => memberOf(playerValue(player)));
  if (!slotsOf(members).length) {
    return refuse(command, "Could not resolve party indices for scoped Max All.");
  }
  let names: readonly string[] = [];
  const payload = async () => {
    const party_indices = await slotsNow(members);
    names = partyState.players
      .filter(({ index }) => party_indices.includes(Number(index)))
      .map((player) => spokenLabel(playerValue(player)));
    appendActivity(`Running max_all for ${scopeLabel(scope)} (${names.length}) in one batch...`);
    return { party_indices };
  };

  setRunning(true);
  try {
    return await toGame({
      ...command,
      payload,
      waitMs: waitFor(players.length),
      outcome: (result) => outcome(result, scope, names),
    });
  } finally {
    setRunning(false);
    // The players' levels and money on show are from before.
    void bridgeStatus({ quiet: true });
  }
}

/** The game counts them, but does not say whom it has left out. Its own words may say why. */
function outcome(result: ActionResult, scope: Scope, names: readonly string[]) {
  const { ok_count, fail_count } = recordOf(unwrapActionData(result));
  const [done, failed] = [numberOf(ok_count), numberOf(fail_count)];
  const told = outcomeOf(result);
  if (done === undefined || failed === undefined) return told;
  appendActivity(`max_all finished for ${scopeLabel(scope)}: ${done} ok, ${failed} failed.`);
  const text =
    failed && done ? `Done for ${done} of these players: ${names.join(", ")}.` : doneFor(done ? names : []);
  return { ...told, text, isData: false, details: failed ? messageIn(result) : "" };
}

function setRunning(running: boolean): void {
  batch.maxAllRunActive = running;
  for (const button of document.querySelectorAll<HTMLButtonElement>('button[data-action="max_all"]')) {
    button.disabled = running;
  }
}

export const maxAll: Omit<PressedCommand, "action"> = {
  route: {
    atClick() {
      const { publicBoostScope: scope, selectedTarget } = partyState;
      return (command) => sendToAll(command, scope, selectedTarget);
    },
  },
};
