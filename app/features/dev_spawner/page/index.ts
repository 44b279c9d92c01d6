import { onPress } from "../../../page/actions/action_buttons.ts";
import { lineBeside } from "../../../page/actions/answer_place.ts";
import { answerIn, answerTo, forgetAnswersIn, toldProblem } from "../../../page/actions/answers.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { closeLikeMenu } from "../../../page/controls/close_like_menu.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { renderDevActorDetails } from "./actor_details.ts";
import { listClicks, renderDevActors, selectFirstActor, wireActorSearch } from "./actor_list.ts";
import { actorState, devActors, loadDevSpawnerCatalog, myFavorites, onActorsChanged } from "./actors.ts";
import { devActorMore, drawCategories } from "./categories.ts";
import { cleanupTimer } from "./cleanup_timer.ts";
import { refreshDevSpawnerLogTail, runDevSpawnerAction } from "./commands.ts";
import { drawFavorites, favoriteClicks } from "./favorites_view.ts";
import { wireLayoutMode } from "./layout_mode.ts";
import { keepWithinLimits, spawnerFields } from "./payload.ts";
import { drawSelected, onActorSelected, selectedActor, useDevActor } from "./selected_actor.ts";
import { wireSpawnNotice } from "./spawn_notice.ts";
import { nameActorsBy } from "./spawner_pins.ts";

export { actorState, devActors, loadDevSpawnerCatalog, myFavorites } from "./actors.ts";

const { devFavoriteAnswer, devSend } = elementGroup({ devFavoriteAnswer: "p", devSend: "div" });
const { devAiName, devActorCount, devAggroMode, devLogoActor } = spawnerFields;

const clicks: Readonly<Record<string, (control: HTMLElement, event: MouseEvent) => unknown>> = {
  ...listClicks,
  ...favoriteClicks,
  "[data-dev-spawn]"(button) {
    useDevActor(button.dataset.devSpawn ?? "");
    // They tell of the one before, right below the name of this one.
    forgetAnswersIn(devSend);
    return runDevSpawnerAction("dev_spawner_spawnai", button);
  },
  "#devLogoUseSelectedBtn"(button) {
    if (selectedActor()) devLogoActor.value = selectedActor();
    else answerTo(button).tell(toldProblem(noActorForLogo));
  },
  "#devRefreshLogBtn": refreshDevSpawnerLogTail,
};

const noActorForLogo = (): string =>
  selectedActor() ? "" : "Select an actor row before copying it into the Barrel Logo actor field.";

/** Something is always about to be spawned. */
async function loadActors(): Promise<void> {
  await loadDevSpawnerCatalog();
  if (actorState.devSpawnerCatalog && !selectedActor()) selectFirstActor();
}

async function load(): Promise<void> {
  const [told] = await Promise.all([myFavorites.load(), loadActors()]);
  // A problem stands there already, and stays.
  if (told?.details) answerIn(lineBeside(devFavoriteAnswer)).tell(told);
}

export const devSpawner: PageFeature = {
  name: "dev spawner",
  wire() {
    for (const [controls, run] of Object.entries(clicks)) onClick(controls, run);
    onPress("[data-dev-spawner-action]", (button) =>
      runDevSpawnerAction(button.dataset.devSpawnerAction ?? "", button),
    );
    wireActorSearch();
    wireLayoutMode();
    wireSpawnNotice();
    closeLikeMenu(devActorMore);
    nameActorsBy((actor) => devActors().devActor(actor).displayName || actor);
    devAiName.addEventListener("input", drawSelected);
    devAggroMode.addEventListener("change", () => runDevSpawnerAction("dev_spawner_set_aggro", devAggroMode));
    for (const field of Object.values(spawnerFields)) {
      if (field instanceof HTMLInputElement) field.addEventListener("change", () => keepWithinLimits(field));
    }
    for (const draw of [renderDevActors, drawFavorites]) devActorCount.addEventListener("input", draw);
    // Whoever types a number means this one, not one more digit.
    devActorCount.addEventListener("click", () => devActorCount.select());
    for (const draw of [drawCategories, drawSelected]) onActorsChanged(draw);
    for (const draw of [renderDevActors, drawFavorites, renderDevActorDetails]) onActorSelected(draw);
    // A catalog that could not be read gets another try.
    onTabShown((tab) => tab === "dev-spawner" && loadActors());
  },
  load,
  statusViews: [cleanupTimer],
};
