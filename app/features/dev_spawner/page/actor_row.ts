/** One actor, as every list of the spawner shows it. */

import { html, nothing, type TemplateResult } from "lit-html";
import { icon } from "../../../page/workspace/icons.ts";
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
  isSelected: boolean;
}

/** Its name, and what the game calls it: several may share a name. The rest stands in its details, and under the pointer. */
export function actorRow(actor: string, { title, isSelected }: RowOptions): TemplateResult {
  const { displayName, boss } = devActors().devActor(actor);
  const { primary, secondary } = title ?? { primary: displayName || actor, secondary: "" };
  const isFavorite = Object.hasOwn(actorState.devSpawnerMyFavorites, actor);
  const note = isFavorite && actorState.devSpawnerMyFavorites[actor]?.note;
  const star = isFavorite ? "Remove from My Favorites" : "Add to My Favorites";
  return html`<li class="dev-actor">
    <button
      class=${boss && "boss"}
      data-dev-pick=${actor}
      aria-pressed=${isSelected}
      aria-current=${actor === selectedActor()}
      title=${[actor, secondary, boss, note].filter(Boolean).join(" · ")}
      data-i18n-skip
    >${boss ? icon("boss") : nothing}<span class="cut">${primary}${primary === actor ? nothing : html`<span class="small quiet cut late">${actor}</span>`}</span></button>
    <span>
      <button class="plain" data-dev-spawn=${actor} aria-label="Spawn" title=${withCount("Spawn")}>${icon("spawning")}</button>
      <button class="plain" data-dev-star=${actor} aria-pressed=${isFavorite} aria-label=${star} title=${star}>${icon("star")}</button>
    </span>
  </li>`;
}

export const favoriteTitle = (actor: string): RowTitle | undefined => {
  const { [actor]: favorite } = actorState.devSpawnerMyFavorites;
  return favorite && devMyFavoriteLabelInfo(devActors().devActor(actor), favorite.label);
};

export const exampleTitle = (actor: string): RowTitle => devQuickPickLabelInfo(devActors().devActor(actor));
