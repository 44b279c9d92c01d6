/** The buttons that name one command each (`data-movement-action`), and what goes along with it. */

import { offerPin } from "../../../page/actions/pins.ts";
import { type ActionResult, runAction, toldIn } from "../../../page/actions/run_action.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { onClick } from "../../../page/clicks.ts";
import { setLine, setOutput } from "../../../page/lines.ts";
import { actionSucceeded, unwrapActionData } from "../../../page/replies.ts";
import { boostOutput, namedBoostTargetProblem, openPickProblem } from "../../party/page/index.ts";
import { DEFAULT_PRESET } from "../shared/movement_settings.ts";
import { groundLootPayload, lootState } from "./ground_loot.ts";
import { showInfiniteJumpAfter } from "./infinite_jump.ts";
import {
  flightPayload,
  movementEls,
  movementPayload,
  namedPlayerPayload,
  scopePayload,
  showPreset,
  timePayload,
} from "./movement_values.ts";

const { movementStatus, movementResultStatus, movementOutput } = movementEls;

const each = <Value>(value: Value, ...actions: string[]) => actions.map((action) => [action, value] as const);

const LOOT_ACTIONS = [
  "movement_pull_ground_loot",
  "movement_hide_ground_loot",
  "movement_delete_ground_items",
];

/** What goes along with a command, also into a slot of the in-game Quick Menu. */
const payloads: ReadonlyMap<string, () => Payload> = new Map([
  ...each(movementPayload, "movement_apply_all"),
  ...each(timePayload, "movement_set_time"),
  ...each(scopePayload, "movement_infinite_jump_toggle"),
  ...each(groundLootPayload, ...LOOT_ACTIONS),
  // These stand in the Quick Menu alone.
  ...each(
    namedPlayerPayload,
    ...["movement_infinite_jump_selected_on", "movement_infinite_jump_selected_off"],
    "movement_infinite_jump_toggle_selected",
  ),
]);

/** From a slot, the game runs these with values of its own. */
const unpinnedPayloads: ReadonlyMap<string, () => Payload> = new Map([
  ...each(
    movementPayload,
    ...["movement_reset_all", "movement_preset_fast", "movement_preset_veryfast", "movement_preset_moon"],
    ...["movement_preset_wallwalk", "movement_preset_fastglide"],
  ),
  ...each(
    flightPayload,
    ...["movement_toggle_noclip", "movement_toggle_force_fly", "movement_apply_fly_speed"],
  ),
]);

export const movementPin = (action: string): Payload => payloads.get(action)?.() ?? {};

const lootProblem = () => (lootState.lootScope === "selected" ? namedBoostTargetProblem() : "");

/** Why a command that means the named player can't be sent: it would reach another one. */
const problems: ReadonlyMap<string, () => string> = new Map([
  ...each(
    openPickProblem,
    ...["movement_teleport_to_slot", "movement_teleport_selected_to_me"],
    "movement_teleport_me_to_selected",
  ),
  ...each(lootProblem, ...LOOT_ACTIONS),
]);

/** Where a command tells how it goes. */
interface Place {
  pane: HTMLElement;
  line: HTMLElement | null;
}

const atPresets: Place = { pane: movementOutput, line: movementStatus };
const atResult: Place = { pane: movementOutput, line: movementResultStatus };
const atBoosts: Place = { pane: boostOutput, line: null };

export async function runMovementAction(
  action: string,
  extra: Payload = {},
  { pane, line } = atPresets,
): Promise<ActionResult> {
  const problem = problems.get(action)?.();
  if (problem) {
    setOutput(pane, problem);
    setLine(line, problem, "warning");
    return { ok: false, message: problem };
  }
  if (action === "movement_reset_all") showPreset(DEFAULT_PRESET);
  const payload = (payloads.get(action) ?? unpinnedPayloads.get(action))?.();
  const send = line ? toldIn(line) : runAction;
  const result = await send(action, { ...payload, ...extra }, pane);
  if (action === "movement_infinite_jump_toggle" && actionSucceeded(result)) {
    showInfiniteJumpAfter(unwrapActionData(result));
  }
  return result;
}

/** The player looks for the answer near the button. Some stand among the boosts, some on pages without the presets. */
function placeBeside(button: HTMLElement): Place {
  if (button.closest("#tab-boosting")) return atBoosts;
  return movementStatus.checkVisibility() ? atPresets : atResult;
}

export function wireMovementActions(): void {
  onClick("[data-movement-action]", (button) =>
    runMovementAction(button.dataset.movementAction ?? "", {}, placeBeside(button)),
  );
  offerPin("[data-movement-action]", ({ dataset: { movementAction: action = "" } }) => ({
    action,
    payload: () => movementPin(action),
  }));
  onClick("[data-movement-teleport-slot]", (button) => {
    const slot = Number(button.dataset.movementTeleportSlot);
    return runMovementAction("movement_teleport_to_slot", { slot }, placeBeside(button));
  });
}
