/** A small "+ QM" beside each control whose command the player may put into the Quick Menu. */

import { type Pin, pins } from "../../../page/actions/pins.ts";
import { commandName, menuState, onMenuChanged } from "./held_menu.ts";
import type { Menu } from "./menu.ts";
import { openPinDialog } from "./pin_dialog.ts";

/** The commands that the buttons were made for. Which ones the menu takes is the game's to say. */
let served: Menu["catalog"];

function addButtons(): void {
  const { catalog } = menuState.quickMenuSnapshot ?? {};
  if (!catalog || catalog === served) return;
  served = catalog;
  for (const [control, pin] of pins) {
    // One choice of a list has no room for it.
    if (!(control instanceof HTMLElement) || control instanceof HTMLOptionElement) continue;
    if (control.dataset.qmDecorated) continue;
    if (catalog[pin.action]?.assignable) addButton(control, pin);
  }
}

function addButton(control: HTMLElement, { action, payload, slotLabel }: Pin): void {
  control.dataset.qmDecorated = "true";
  const button = document.createElement("button");
  // In a form, Enter would press it in the place of the form's own button.
  button.type = "button";
  button.className = "qm-add-button";
  button.textContent = "+ QM";
  const command = commandName(action) || action;
  button.title = `Add ${command} to Quick Menu`;
  // Read aloud without the button beside it, its two letters say nothing.
  button.ariaLabel = `+ QM: pin ${command} to the Quick Menu that F7 opens in the game`;
  button.addEventListener("click", (event) => {
    event.stopPropagation();
    const values = payload?.() ?? {};
    void openPinDialog(action, values, slotLabel?.(values));
  });
  const hadFocus = control === document.activeElement;
  const pair = document.createElement("span");
  pair.className = "qm-action-wrap";
  control.replaceWith(pair);
  pair.append(control, button);
  // Whatever moves in the page loses it.
  if (hadFocus) control.focus({ preventScroll: true });
}

export const wirePinButtons = (): void => void onMenuChanged(addButtons);
