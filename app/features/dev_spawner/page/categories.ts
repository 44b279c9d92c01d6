import { html, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { BOSS, FAVORITES } from "../shared/actor_index.ts";
import { ALL, CHARACTERS, INTERACTIVE_OBJECTS } from "../shared/known_actors.ts";
import { devActors } from "./actors.ts";

export const { devActorCategoryButtons, devActorOtherCategoryButtons, devActorOtherCategory, devActorMore } =
  elementGroup({
    devActorCategoryButtons: "fieldset",
    devActorOtherCategoryButtons: "fieldset",
    devActorOtherCategory: "span",
    devActorMore: "details",
  });

/** What most players look for, in this order; the others are in a menu. */
const MAIN: readonly string[] = [CHARACTERS, BOSS, INTERACTIVE_OBJECTS, FAVORITES];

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
  const buttonOf = (name: string) => html`<button
      data-dev-category=${name}
      aria-pressed=${name === active}
      title=${TITLES[name] ?? `Show ${name} actors only. Search will filter inside this category.`}
    ><span>${name}</span> <span>${grouped(devActorsForCategoryName(name).length)}</span></button>`;
  const names = devCategoryNames();
  const others = names.filter((name) => !MAIN.includes(name));
  render(MAIN.filter((name) => names.includes(name)).map(buttonOf), devActorCategoryButtons);
  render(others.map(buttonOf), devActorOtherCategoryButtons);
  devActorOtherCategory.textContent = others.includes(active) ? active : "";
}

export function chooseCategory(category: string): void {
  chosen.devActiveCategory = category;
  devActorMore.open = false;
  drawCategories();
}
