import { html, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { BOSS, FAVORITES } from "../shared/actor_index.ts";
import { ALL, CHARACTERS } from "../shared/known_actors.ts";
import { devActors } from "./actors.ts";

const { devActorCategoryButtons } = elementGroup({ devActorCategoryButtons: "div" });

const chosen = stateSlice({
  /** Empty until the player has chosen one. */
  devActiveCategory: "",
});

export function activeCategory(): string {
  const names = devActors().devCategoryNames();
  const own = names.filter((name) => name !== BOSS && name !== FAVORITES);
  return chosen.devActiveCategory || [CHARACTERS, ALL].find((name) => own.includes(name)) || own[0] || ALL;
}

const TITLES: Readonly<Record<string, string>> = {
  [BOSS]: "Filter the same actor list to packaged boss character picks.",
  [FAVORITES]: "Show only your saved My Favorites in the actor list.",
  [ALL]: "Search across every actor in the source catalog.",
};

export function drawCategories(): void {
  const { devCategoryNames, devActorsForCategoryName } = devActors();
  const active = activeCategory();
  const buttons = devCategoryNames().map((name) => {
    const isActive = name === active;
    return html`<button
      data-dev-category=${name}
      aria-pressed=${isActive}
      title=${TITLES[name] ?? `Show ${name} actors only. Search will filter inside this category.`}
    ><span>${name}</span> <span class="quiet">${grouped(devActorsForCategoryName(name).length)}</span></button>`;
  });
  render(buttons, devActorCategoryButtons);
}

export function chooseCategory(category: string): void {
  chosen.devActiveCategory = category;
  drawCategories();
}
