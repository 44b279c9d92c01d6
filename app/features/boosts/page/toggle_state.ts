/** Buttons that switch something in the game on and off. */

import { withoutSwitchState } from "../../../page/actions/action_label.ts";
import { originalText } from "../../../page/language/page_translator.ts";

export function drawToggle(button: HTMLElement, isOn: boolean): void {
  button.textContent = `${withoutSwitchState(originalText(button))}: ${isOn ? "On" : "Off"}`;
  button.classList.toggle("is-on", isOn);
}

/** For toggles whose state the game tells in words alone. "Turned off on Bob" is off. */
export function inferToggleStateFromMessage(message: string, before: boolean): boolean {
  if (/\b(off|disabled|inactive)\b/i.test(message)) return false;
  return /\b(on|enabled|active)\b/i.test(message) || !before;
}
