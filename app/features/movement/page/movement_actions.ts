/** The buttons that name one command each (`data-movement-action`), and what goes along with it. */

import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import { buttonName } from "../../../page/actions/action_label.ts";
import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { type ActionResult, type ChosenRoute, toGame } from "../../../page/actions/command.ts";
import type { Question } from "../../../page/actions/dialogs.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { namedBoostTargetProblem, toNamedPlayer, toWhomItIsFor } from "../../party/page/index.ts";
import { DEFAULT_PRESET } from "../shared/movement_settings.ts";
import { groundLootPayload, lootState } from "./ground_loot.ts";
import { showInfiniteJumpAfter } from "./infinite_jump.ts";
import {
  flightPayload,
  movementPayload,
  namedPlayerPayload,
  scopePayload,
  showPreset,
  showUsualTime,
  timePayload,
} from "./movement_values.ts";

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

/** Around the named player, the loot is anybody's until the game has confirmed him. */
const toLoot: ChosenRoute = {
  atClick: () => (lootState.lootScope === "selected" ? toNamedPlayer.atClick() : toGame),
};

const routes = tableOf<ChosenRoute>({
  movement_pull_ground_loot: toLoot,
  movement_hide_ground_loot: toLoot,
  movement_delete_ground_items: toLoot,
});

const { movementPresets } = elementGroup({ movementPresets: "ul" });

/** Below a preset it says that it is on: that goes once the players may move otherwise. */
const forgetPresets = (): void => forgetAnswersIn(movementPresets);

export function presetOn(): string {
  const button = movementPresets.querySelector("li:has(.answer.ok) button");
  return button ? buttonName(button) : "";
}

const showReplies = tableOf<(reply: unknown) => void>({
  movement_infinite_jump_toggle: showInfiniteJumpAfter,
});

/** What has a question, and its route would refuse after that. */
const problems = tableOf<() => string>({
  movement_delete_ground_items: () => (lootState.lootScope === "selected" ? namedBoostTargetProblem() : ""),
});

const questions = tableOf<() => Question>({
  movement_delete_ground_items: () => ({
    title: "Delete ground items",
    text: "Delete the loot on the ground? It is gone for good, for everybody.",
    confirm: "Delete Ground Items",
  }),
});

/** Without a button, the page itself sends it. */
export function runMovementAction(action: string, button: HTMLElement | null = null): Promise<ActionResult> {
  if (action === "movement_reset_all") showPreset(DEFAULT_PRESET);
  // The field goes along with every movement command, also from pages that don't show it.
  if (action === "movement_reset_time") showUsualTime();
  const payload = payloads.get(action) ?? unpinnedPayloads.get(action);
  const route = routes.get(action) ?? toWhomItIsFor;
  const show = payload === movementPayload ? forgetPresets : showReplies.get(action);
  const [problem, question] = [problems.get(action), questions.get(action)];
  return pressCommand(button, {
    action,
    ...(payload && { payload }),
    route,
    ...(show && { show }),
    ...(problem && { problem }),
    ...(question && { question }),
  });
}

export function wireMovementActions(): void {
  onPress("[data-movement-action]", (button) =>
    runMovementAction(button.dataset.movementAction ?? "", button),
  );
  offerPin("[data-movement-action]", ({ dataset: { movementAction: action = "" } }) => ({
    action,
    payload: () => movementPin(action),
  }));
}
