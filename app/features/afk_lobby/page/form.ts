import { visibleText } from "../../../page/controls/invisible_signs.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { serialDeliveryRows } from "../../delivery/page/index.ts";
import type { AfkLobbySelection } from "../shared/index.ts";
import { fields, type Loose, readValue, type Shown } from "./fields.ts";

export const { afkForm } = elementGroup({ afkForm: "fieldset" });

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const names = Object.keys(fields) as (keyof AfkLobbySelection)[];
export const controlOf = (name: keyof AfkLobbySelection) => afkForm.elements.namedItem(name) as Control;

/** As the player has typed it. */
export const typedForm = (): AfkLobbySelection =>
  Object.fromEntries(
    names.map((name) => [name, readValue(name, controlOf(name))]),
  ) as unknown as AfkLobbySelection;

/** Each line is one item to the game: of several codes on a line, guests would get the first alone. */
function itemLines(text: string): string {
  const lines = text.split("\n").map((line) => {
    const items = serialDeliveryRows(line);
    return items.length > 1 ? items.join("\n") : line;
  });
  return lines.join("\n");
}

/** Signs that nobody sees, and blanks, belong to a name or to the chat that it was copied from: its player is meant. */
function withVisibleNames(text: string): string {
  const lines = text.split("\n");
  const visible = lines.map((line) => visibleText(line).trim()).filter((name) => !lines.includes(name));
  return [...lines, ...visible].join("\n");
}

/** As the game is to have it. */
export function readForm(): AfkLobbySelection {
  const chosen = typedForm();
  return {
    ...chosen,
    kick_exempt_names: withVisibleNames(chosen.kick_exempt_names),
    codes: itemLines(chosen.codes),
    guaranteed_codes: itemLines(chosen.guaranteed_codes),
  };
}

/** What it does not say stays as it is. */
export function fillForm(selection: Loose): void {
  for (const name of names) put(controlOf(name), fields[name](selection[name], selection));
  for (const slider of sliders()) drawSlider(slider);
}

function put(control: Control, shown: Shown): void {
  if (shown === undefined) return;
  if (typeof shown === "boolean") (control as HTMLInputElement).checked = shown;
  else if (control instanceof HTMLTextAreaElement) {
    // Written anew, a long list would lose its place.
    if (control.value !== shown) setTextValue(control, shown);
  } else control.value = shown;
}

const sliders = () => afkForm.querySelectorAll<HTMLInputElement>("[type=range]");
const numberBeside = (slider: HTMLInputElement) => slider.nextElementSibling as HTMLInputElement;

/** It can't show a number beyond its ends; the field beside it does. */
function drawSlider(slider: HTMLInputElement): void {
  slider.value = numberBeside(slider).value;
}

export function wireForm(): void {
  for (const slider of sliders()) {
    drawSlider(slider);
    const number = numberBeside(slider);
    number.addEventListener("input", () => drawSlider(slider));
    slider.addEventListener("input", () => {
      number.value = slider.value;
    });
  }
}
