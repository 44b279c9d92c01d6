/** Buttons that show how something stands. */

import { withoutSwitchState } from "../actions/action_label.ts";
import { originalText } from "../language/page_translator.ts";
import { setLine } from "./lines.ts";

/** "Infinite Jump: On". */
export function drawToggle(button: HTMLElement, isOn: boolean): void {
  setLine(button, `${withoutSwitchState(originalText(button))}: ${isOn ? "On" : "Off"}`);
  button.classList.toggle("is-on", isOn);
}

/** Of buttons that are one choice together, the one whose attribute has this value. */
export function markChosen(attribute: `data-${string}`, value: string): void {
  for (const button of document.querySelectorAll(`[${attribute}]`)) {
    const isChosen = button.getAttribute(attribute) === value;
    button.classList.toggle("active", isChosen);
    button.ariaPressed = String(isChosen);
  }
}
