import type { Payload } from "../game/bridge_action.ts";

/** A command that the player may put into the in-game Quick Menu. */
export interface Pin {
  action: string;
  /** Reads the page's controls at the moment of pinning: the slot keeps these values. */
  payload?: () => Payload;
  /** Names the slot, where the command's own name says too little. */
  slotLabel?: (payload: Payload) => string;
}

/** By the control that sends the command, in the order of the page's features. */
export const pins = new Map<Element, Pin>();

/** Offers a command beside its controls. The same one may stand in several places. */
export function offerPin(controls: string, pinOf: Pin | ((control: HTMLElement) => Pin)): void {
  for (const control of document.querySelectorAll<HTMLElement>(controls)) {
    pins.set(control, typeof pinOf === "function" ? pinOf(control) : pinOf);
  }
}
