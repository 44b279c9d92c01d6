/** What a command is called where the user reads of it. */

import { oneLine } from "../../shared/one_line.ts";
import { originalText } from "../language/page_translator.ts";

type Lookup = (action: string) => string | undefined;

let givenName: Lookup = () => undefined;

/** The names that a feature knows go before those that the page works out by itself. */
export function nameActionsBy(lookup: Lookup): void {
  givenName = lookup;
}

/** A button that sends one fixed command names it in one of these. */
const ACTION_ATTRIBUTES = [
  "data-action",
  "data-movement-action",
  "data-dev-spawner-action",
  "data-rarity-action",
];

const ACTION_BUTTONS = ACTION_ATTRIBUTES.map((name) => `[${name}]`).join();

export function humanActionLabel(action: string): string {
  const name = action.trim();
  return givenName(name) || withoutSwitchState(buttonText(name)) || titleCase(name);
}

function buttonText(action: string): string {
  const sendsIt = (button: Element) =>
    ACTION_ATTRIBUTES.some((attribute) => button.getAttribute(attribute) === action);
  const button = [...document.querySelectorAll(ACTION_BUTTONS)].find(sendsIt);
  return button ? buttonName(button) : "";
}

/** Some say in smaller letters what they do. */
export const namedOn = (button: Element): Element => button.querySelector(":scope > b") ?? button;

export const buttonName = (button: Element): string => originalText(namedOn(button));

/** "Infinite Jump: Off" is a button's text of the moment; the command is "Infinite Jump". */
export const withoutSwitchState = (text: string): string =>
  oneLine(text)
    .replace(/\s*\[\s*(on|off)\s*\]$/i, "")
    .replace(/\s*:\s*(on|off)$/i, "");

export const titleCase = (action: string): string =>
  action
    .split("_")
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(" ");
