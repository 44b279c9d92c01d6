/** The one actor that the player is about to spawn: its key stands in a field, where he may also type one. */

import { html, render } from "lit-html";
import { getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { devActors } from "./actors.ts";
import { spawnerFields } from "./payload.ts";

const { devAiName } = spawnerFields;
const { devSelectedName } = elementGroup({ devSelectedName: "p" });

const listeners = createListeners<"selected">();
export const onActorSelected = (draw: () => void) => listeners.on("selected", draw);

export const selectedActor = (): string => getValue(devAiName);

export function useDevActor(actor: string): void {
  devAiName.value = actor;
  drawSelected();
}

export function drawSelected(): void {
  const key = selectedActor();
  const { devActor, devActorExistsInCatalog } = devActors();
  const { displayName, derivedLabel, boss } = devActor(key);
  const name = html`<b data-i18n-skip>${displayName || derivedLabel}</b> ${boss}`;
  const unknown = html`<span>Not present in local All catalog.</span>`;
  render(key && (devActorExistsInCatalog(key) ? name : unknown), devSelectedName);
  listeners.tell("selected");
}
