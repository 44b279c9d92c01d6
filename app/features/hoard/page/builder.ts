/** The page on which players build hoards. */

import { onClick } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { readStored, store } from "../../../page/kept/page_storage.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { ZorvEnemyActorFilter } from "../shared/index.ts";
import { showActors } from "./actor_picker.ts";
import { wireAddActors } from "./add_actors.ts";
import { wireArena } from "./arena.ts";
import { loadHoardFavoritesFromStorage, wireFavorites } from "./favorites.ts";
import { refreshHoardStatus, syncHoardStatusPoll, wireHoardRun } from "./hoard_run.ts";
import { loadHoardPlanFromStorage } from "./plan_state.ts";
import { wireWaveControls } from "./wave_controls.ts";
import { renderHoardWaveList } from "./wave_list.ts";

const HOARD_GUIDE_DISMISSED_KEY = "zorv.hoardBuilder.guideDismissed.v1";

const { hoardFirstRunGuide } = elementGroup({ hoardFirstRunGuide: "div" });

function syncHoardFirstRunGuide(): void {
  hoardFirstRunGuide.hidden = readStored(HOARD_GUIDE_DISMISSED_KEY) === "1";
}

/** Five steps for whoever opens the page for the first time. */
function wireGuide(): void {
  syncHoardFirstRunGuide();
  onClick("#hoardGuideDismissBtn", () => {
    store(HOARD_GUIDE_DISMISSED_KEY, "1");
    syncHoardFirstRunGuide();
  });
}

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
