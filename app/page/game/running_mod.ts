/** Which version of the mod the running game has. */

import { createListeners } from "../../shared/listeners.ts";
import { textOf } from "../../shared/loose_values.ts";
import { bridgeState } from "./bridge_state.ts";
import type { StatusView } from "./status_views.ts";

/** Empty without a game, or until it has told. */
export const runningMod = (): string => textOf(bridgeState.bridgeDiagnostics.zorv_mod_version);

const listeners = createListeners<"changed">();
const changed = () => listeners.tell("changed");

export const onRunningMod = (listener: () => void) => listeners.on("changed", listener);

/** A game that is still loading may not tell it with its first status. */
export const runningModView: StatusView = {
  name: "runningMod",
  part: runningMod,
  show: changed,
  clear: changed,
};
