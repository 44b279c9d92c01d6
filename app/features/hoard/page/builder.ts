/** The page on which players build hoards. */

import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { ZorvEnemyActorFilter } from "../shared/index.ts";
import { showActors } from "./actor_picker.ts";
import { wireAddActors } from "./add_actors.ts";
import { wireArena } from "./arena.ts";
import { loadHoardFavoritesFromStorage, wireFavorites } from "./favorites.ts";
import { wireGuide } from "./guide.ts";
import { refreshHoardStatus, syncHoardStatusPoll, wireHoardRun } from "./hoard_run.ts";
import { loadHoardPlanFromStorage } from "./plan_state.ts";
import { wireWaveControls } from "./wave_controls.ts";
import { renderHoardWaveList } from "./wave_list.ts";

/** The names of the actors come with their catalog. */
async function open(): Promise<void> {
  void refreshHoardStatus();
  await showActors();
  renderHoardWaveList();
}

export const hoardBuilder: Omit<PageFeature, "jobs"> = {
  name: "hoard builder",
  wire() {
    // For a look from the browser's console, as all of these.
    Object.assign(window, { ZorvEnemyActorFilter });
    loadHoardPlanFromStorage();
    loadHoardFavoritesFromStorage();
    renderHoardWaveList();
    wireArena();
    wireWaveControls();
    wireAddActors();
    wireFavorites();
    wireHoardRun();
    wireGuide();
    onTabShown((tab) => (tab === "hoard-builder" ? open() : syncHoardStatusPoll()));
  },
  load: open,
};
