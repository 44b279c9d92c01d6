/** The one actor that the player is about to spawn: its key stands in a field, where he may also type one. */

import { html, nothing, render } from "lit-html";
import { getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { icon } from "../../../page/workspace/icons.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { devActorLooksLikeInteractiveObject } from "../shared/actor_names.ts";
import type { Actor } from "../shared/known_actors.ts";
import { actorState, devActors } from "./actors.ts";
import { spawnerFields } from "./payload.ts";

const { devAiName } = spawnerFields;
const { devSelected } = elementGroup({ devSelected: "header" });

const listeners = createListeners<"selected">();
export const onActorSelected = (draw: () => void) => listeners.on("selected", draw);

export const selectedActor = (): string => getValue(devAiName);

export const selectedName = (): string => {
  const { key, displayName } = devActors().devActor(selectedActor());
  return actorState.devSpawnerMyFavorites[key]?.label || displayName || key;
};

export function useDevActor(actor: string): void {
  devAiName.value = actor;
  drawSelected();
}

function dropsOf({ metadata: { dedicated_drop: drop } }: Actor): string {
  const names = isRecord(drop) ? Object.values(drop) : [drop];
  return names.filter(Boolean).join(", ");
}

const facts = (actor: Actor) => {
  const drops = dropsOf(actor);
  return html`${actor.boss ? icon("boss") : nothing}<span>${actor.boss || actor.primaryCategory}</span>
    ${drops ? html`<span class="cut">${`drops ${drops}`}</span>` : nothing}`;
};

const unknown = html`<span>Not present in local All catalog.</span>`;

export function drawSelected(): void {
  const key = selectedActor();
  const { devActor, devActorExistsInCatalog } = devActors();
  const actor = devActor(key);
  const isFavorite = Object.hasOwn(actorState.devSpawnerMyFavorites, key);
  devSelected.dataset.picture = actor.boss
    ? "boss"
    : devActorLooksLikeInteractiveObject(key)
      ? "object"
      : "enemy";
  render(
    key
      ? html`<h2 class="cut" data-i18n-skip>${selectedName()}</h2>
          <p>
            ${devActorExistsInCatalog(key) ? facts(actor) : unknown}
            ${isFavorite ? html`<button class="plain small" data-dev-edit=${key} title="Edit favorite label/note">Edit</button>` : nothing}
          </p>`
      : html`<h2>Choose an actor</h2>`,
    devSelected,
  );
  listeners.tell("selected");
}
