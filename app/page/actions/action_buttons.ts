import type { Payload } from "../bridge_action.ts";
import { onClick } from "../clicks.ts";
import { offerPin } from "./pins.ts";
import { runAction } from "./run_action.ts";

/**
 * A control that sends one command. The same row serves the click, the pins of the in-game Quick Menu, and tests.
 */
export interface ActionButton {
  /** Finds the control; the same command may stand in several places. */
  button: string;
  action: string;
  /** Names it in the log, where the game itself has no name for it. */
  label?: string;
  /** Reads the fields at the moment of sending. */
  payload?: () => Payload;
  waitMs?: number;
  /** Where the reply is shown. */
  pane?: HTMLElement | null;
  /** Another road than straight to the game, for commands that run over several players. */
  route?: typeof runAction;
  /** The player may put it into the in-game Quick Menu, with its payload of that moment. */
  pin?: true;
}

const sendAction = ({ action, payload, pane, waitMs, label, route = runAction }: ActionButton) =>
  route(action, payload?.(), pane, waitMs, label);

export function wireActionButtons(buttons: readonly ActionButton[]): void {
  for (const row of buttons) {
    onClick(row.button, () => sendAction(row));
    if (row.pin) offerPin(row.button, row);
  }
}
