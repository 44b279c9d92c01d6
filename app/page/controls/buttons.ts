/** Buttons that show how something stands, or wait for it. */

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

/** Until it is done, nobody can ask for it again. */
export async function whileDisabled<Result>(
  buttons: readonly HTMLButtonElement[],
  run: () => Promise<Result>,
): Promise<Result> {
  for (const button of buttons) button.disabled = true;
  try {
    return await run();
  } finally {
    for (const button of buttons) button.disabled = false;
  }
}
