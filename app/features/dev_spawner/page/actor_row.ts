/** One actor, as every list of the spawner shows it. */

import { html, nothing, type TemplateResult } from "lit-html";
import type { RowTitle } from "../shared/row_titles.ts";
import { devMyFavoriteLabelInfo, devQuickPickLabelInfo } from "../shared/row_titles.ts";
import { actorState, devActors } from "./actors.ts";
import { spawnCount } from "./payload.ts";
import { selectedActor } from "./selected_actor.ts";

/** For a button that spawns at once: the number may still be there from an actor before. */
export function withCount(label: string): string {
  const count = spawnCount();
  return count > 1 ? `${label} ×${count}` : label;
}

interface RowOptions {
  /** As the Example List calls it, or as the player does; without one, as the game does. */
  title?: RowTitle | undefined;
  note?: string | undefined;
  isSelected: boolean;
}

export function actorRow(actor: string, { title, note, isSelected }: RowOptions): TemplateResult {
  const { displayName, boss } = devActors().devActor(actor);
  const { primary, secondary } = title ?? { primary: displayName || actor, secondary: "" };
  const isFavorite = Object.hasOwn(actorState.devSpawnerMyFavorites, actor);
  const star = isFavorite ? "Remove from My Favorites" : "Add to My Favorites";
  const details = [primary === actor ? "" : actor, secondary, boss, note].filter(Boolean).join(" · ");
  return html`<div class="dev-actor ${actor === selectedActor() ? "current" : ""}">
    <button class="plain" data-dev-pick=${actor} aria-pressed=${isSelected} title=${actor} data-i18n-skip>
      <b>${primary}</b>
      ${details ? html`<span class="quiet">${details}</span>` : nothing}
    </button>
    ${
      isFavorite
        ? html`<button class="plain" data-dev-edit=${actor} title="Edit favorite label/note">Edit</button>`
        : nothing
    }
    <button class="plain dev-star" data-dev-star=${actor} aria-label=${star} title=${star}>${isFavorite ? "★" : "☆"}</button>
    <button data-dev-spawn=${actor}>${withCount("Spawn")}</button>
  </div>`;
}

export const favoriteTitle = (actor: string): RowTitle | undefined => {
  const { [actor]: favorite } = actorState.devSpawnerMyFavorites;
  return favorite && devMyFavoriteLabelInfo(devActors().devActor(actor), favorite.label);
};

export const exampleTitle = (actor: string): RowTitle => devQuickPickLabelInfo(devActors().devActor(actor));

export const noteOf = (actor: string): string | undefined => actorState.devSpawnerMyFavorites[actor]?.note;
