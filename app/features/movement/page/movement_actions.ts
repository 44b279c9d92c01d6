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

const { movementStatus, movementOutput } = movementEls;

const tableOf = <Row>(rows: Record<string, Row>): ReadonlyMap<string, Row> => new Map(Object.entries(rows));

/** What goes along with a command, also into a slot of the in-game Quick Menu. */
const payloads = tableOf<() => Payload>({
  movement_apply_all: movementPayload,
  movement_set_time: timePayload,
  movement_infinite_jump_toggle: scopePayload,
  movement_pull_ground_loot: groundLootPayload,
  movement_hide_ground_loot: groundLootPayload,
  movement_delete_ground_items: groundLootPayload,
  // These stand in the Quick Menu alone.
  movement_infinite_jump_selected_on: namedPlayerPayload,
  movement_infinite_jump_selected_off: namedPlayerPayload,
  movement_infinite_jump_toggle_selected: namedPlayerPayload,
});

/** From a slot, the game runs these with values of its own. */
const unpinnedPayloads = tableOf<() => Payload>({
  movement_reset_all: movementPayload,
  movement_preset_fast: movementPayload,
  movement_preset_veryfast: movementPayload,
  movement_preset_moon: movementPayload,
  movement_preset_wallwalk: movementPayload,
  movement_preset_fastglide: movementPayload,
  movement_toggle_noclip: flightPayload,
  movement_toggle_force_fly: flightPayload,
  movement_apply_fly_speed: flightPayload,
});

export const movementPin = (action: string): Payload => payloads.get(action)?.() ?? {};

const lootProblem = () => (lootState.lootScope === "selected" ? namedBoostTargetProblem() : "");

/** Why a command that means the named player can't be sent: it would reach another one. */
const problems = tableOf<() => string>({
  movement_teleport_to_slot: openPickProblem,
  movement_teleport_selected_to_me: openPickProblem,
  movement_teleport_me_to_selected: openPickProblem,
  movement_pull_ground_loot: lootProblem,
  movement_hide_ground_loot: lootProblem,
  movement_delete_ground_items: lootProblem,
});

/** Where a command tells how it goes. */
interface Place {
  pane: HTMLElement;
  line: HTMLElement | null;
}

const movementResult: Place = { pane: movementOutput, line: movementStatus };
const boostResult: Place = { pane: boostOutput, line: null };

export async function runMovementAction(
  action: string,
  extra: Payload = {},
  { pane, line } = movementResult,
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

/** The player looks for the answer where he has clicked. */
function placeBeside(button: HTMLElement): Place {
  if (button.closest("#tab-boosting")) return boostResult;
  const { x, y } = movementStatus.getBoundingClientRect();
  if (document.elementFromPoint(x + 1, y + 1) !== movementStatus) {
    // Below the panel's controls, so that none of them moves under a second click.
    const panel = button.closest(".panel");
    panel?.insertBefore(movementStatus, panel.querySelector(":scope > details"));
    movementStatus.scrollIntoView({ block: "nearest" });
  }
  return movementResult;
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
