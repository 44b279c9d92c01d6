/** The switch that makes every enemy drop something. */

import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { outcomeWhile, type Route, toGame } from "../../../page/actions/command.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

const { dropRateStatus } = elementGroup({ dropRateStatus: "span" });

export function describeDropRate(told: unknown): [text: string, kind: Kind] {
  const { active, conflict, last_error } = recordOf(told);
  const error = textOf(last_error);
  if (typeof active !== "boolean") {
    return ["100% Drop Rate: unavailable in the connected SDK build.", "warning"];
  }
  if (conflict) {
    return [`100% Drop Rate: code conflict. ${error || "Restoration requires attention."}`, "warning"];
  }
  if (error) return [`100% Drop Rate: ${error}`, "warning"];
  return [`100% Drop Rate: ${active ? "ON" : "OFF"}`, active ? "ok" : ""];
}

function showDropRate({ drop_rate }: BridgeStatus): void {
  setLine(dropRateStatus, ...describeDropRate(drop_rate));
  markSwitch(recordOf(drop_rate).active);
}

/** Neither of the two, while the game has not said. */
function markSwitch(isOn: unknown): void {
  for (const [action, state] of Object.entries({ drop_rate_on: true, drop_rate_off: false })) {
    const button = document.querySelector(`[data-rarity-action="${action}"]`);
    if (button) button.ariaPressed = String(isOn === state);
  }
}

export const dropRate: StatusView = {
  name: "dropRate",
  part: ({ drop_rate }) => drop_rate,
  show: showDropRate,
};

const toDropRate: Route = async (command) => {
  const result = await toGame(command);
  const { data } = await bridgeStatus({ quiet: true });
  // A refusal stays in the line until the game has something new to say.
  if (data.ok && actionSucceeded(result)) showDropRate(data);
  return result;
};

const buttons = ["drop_rate_on", "drop_rate_off"].map((action): ActionButton => {
  const button = `[data-rarity-action="${action}"]`;
  const isSo = () => document.querySelector(button)?.ariaPressed === "true";
  return { button, action, route: toDropRate, pin: true, outcome: (result) => outcomeWhile(isSo, result) };
});

export const wireDropRate = (): void => wireActionButtons(buttons);
