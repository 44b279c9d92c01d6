/** What the page consists of, in fixed orders. A feature joins by its record in `features`. */

import { boosts } from "../../features/boosts/page/index.ts";
import { capacity } from "../../features/capacity/page/index.ts";
import { challenges } from "../../features/challenges/page/index.ts";
import { combat } from "../../features/combat/page/index.ts";
import { delivery } from "../../features/delivery/page/index.ts";
import { spawnerPins } from "../../features/dev_spawner/page/spawner_pins.ts";
import { gameplayToggles } from "../../features/gameplay_toggles/page/index.ts";
import { hoardRuns } from "../../features/hoard/page/index.ts";
import { itemPools } from "../../features/item_pools/page/index.ts";
import { movement } from "../../features/movement/page/index.ts";
import { party } from "../../features/party/page/index.ts";
import { phoneAnnouncement } from "../../features/phone/page/announcement/index.ts";
import { quickMenu } from "../../features/quick_menu/page/index.ts";
import { rarity } from "../../features/rarity/page/index.ts";
import { tours } from "../../features/tours/page/index.ts";
import { travel } from "../../features/travel/page/index.ts";
import { vehicles } from "../../features/vehicles/page/index.ts";
import { wireAnswers } from "../../page/actions/answers.ts";
import { connection, wireActivity } from "../../page/activity/activity.ts";
import { attempt } from "../../page/attempt.ts";
import { bulkProgress, showProgressOf } from "../../page/bulk_progress/bulk_progress.ts";
import { wireClosing } from "../../page/closing.ts";
import { wireBusyFocus } from "../../page/controls/busy_focus.ts";
import { wireInvisibleSigns } from "../../page/controls/invisible_signs.ts";
import { wireListKeys } from "../../page/controls/list_keys.ts";
import { wireNextEntry } from "../../page/controls/next_entry.ts";
import { wireNumberFields } from "../../page/controls/number_fields.ts";
import { wirePastedCodes } from "../../page/controls/pasted_codes.ts";
import { wireSliders } from "../../page/controls/sliders.ts";
import { wireUnfoldedLists } from "../../page/controls/unfolded_lists.ts";
import { wireUnmeantClicks } from "../../page/controls/unmeant_clicks.ts";
import { noteControls } from "../../page/finder/entries.ts";
import { wireAppFinder } from "../../page/finder/finder.ts";
import { runningModView } from "../../page/game/running_mod.ts";
import { bridgeStatus, wireStatus } from "../../page/game/status.ts";
import { startBridgeStatusPolling } from "../../page/game/status_polling.ts";
import type { GameJob, StatusView } from "../../page/game/status_views.ts";
import { wireLinks } from "../../page/header/links.ts";
import { loadWindowSettings, wireWindowOpacity } from "../../page/header/window_opacity.ts";
import { prepareLanguages, startLanguage } from "../../page/language/start_language.ts";
import { late, prepareLateFeatures } from "../../page/late_feature.ts";
import { wireNotices } from "../../page/notices/notices.ts";
import type { PageFeature } from "../../page/page_feature.ts";
import { wirePanelShortcuts } from "../../page/reveal.ts";
import type { StartUpStep } from "../../page/start_up.ts";
import { wireTabs } from "../../page/tabs.ts";
import { wireViewMenu } from "../../page/view/view_menu.ts";
import { runBootSplash, wireWelcome } from "../../page/welcome/welcome.ts";
import { gameClosed } from "../../page/workspace/task_page.ts";
import { startWorkspace, workspaceEnabled } from "../../page/workspace/workspace.ts";
import { layout } from "./layout.ts";

const features: readonly PageFeature[] = [
  party,
  boosts,
  delivery,
  gameplayToggles,
  capacity,
  movement,
  rarity,
  challenges,
  combat,
  vehicles,
  travel,
  itemPools,
  hoardRuns,
  quickMenu,
  spawnerPins,
  phoneAnnouncement,
  tours,
  late({
    name: "dev spawner",
    place: "[data-dev-shell]",
    bring: async () => (await import("../../features/dev_spawner/page/index.ts")).devSpawner,
  }),
  late({
    name: "serial tools",
    place: "[data-zorv-panel=serial-tools-main], [data-zorv-panel=serial-validator]",
    usesItemTools: true,
    bring: async () => (await import("../../features/serial_tools/page/index.ts")).serialTools,
  }),
  late({
    name: "item cards",
    place: ".serial-card-previews",
    bring: async () => (await import("../../features/item_cards/page/index.ts")).itemCards,
  }),
  late({
    name: "saved items",
    place: "[data-zorv-panel=serial-bookmarks]",
    bring: async () => (await import("../../features/saved_items/page/index.ts")).savedItems,
  }),
  late({
    name: "community library",
    place: "#savedViews, [data-saved-view=community], #developerPortalHeaderBtn",
    bring: async () => (await import("../../features/community/page/index.ts")).community,
  }),
  late({
    name: "inventory",
    place: "[data-zorv-panel=inv-main]",
    bring: async () => (await import("../../features/inventory/page/index.ts")).inventory,
  }),
  late({
    name: "AFK lobby",
    // Other pages hand items over to it.
    place: "[data-zorv-panel=afk-lobby], .afk-handoff, #bl4AddThisToAfkBtn",
    bring: async () => (await import("../../features/afk_lobby/page/index.ts")).afkLobby,
  }),
  late({
    name: "missions",
    place: "[data-zorv-panel=boost-missions]",
    bring: async () => (await import("../../features/missions/page/index.ts")).missions,
  }),
  late({
    name: "item pool page",
    // A slot of the Quick Menu may take what is chosen there.
    place: "[data-zorv-panel=item-pool-main], [data-zorv-panel=qm-slot-editor]",
    bring: async () => (await import("../../features/item_pools/page/pool_page.ts")).itemPoolPage,
  }),
  late({
    name: "hoard builder",
    place: "[data-zorv-panel=hoard-builder-main]",
    bring: async () => (await import("../../features/hoard/page/builder.ts")).hoardBuilder,
  }),
  late({
    name: "travel page",
    place: ".travel-places, [data-zorv-panel=qm-slot-editor]",
    bring: async () => (await import("../../features/travel/page/travel_page.ts")).travelPage,
  }),
  late({
    name: "item catalog",
    place: "[data-zorv-panel=bl4-main]",
    usesItemTools: true,
    bring: async () => (await import("../../features/item_catalog/page/index.ts")).itemCatalog,
  }),
  late({
    name: "Tarv Editor",
    place: "[data-zorv-panel=tarv-editor-main]",
    bring: async () => (await import("../../features/tarv_editor/page/index.ts")).tarvEditor,
  }),
  late({
    name: "remote access",
    place: "[data-zorv-panel=remote-afk]",
    bring: async () => (await import("../../features/phone/page/remote/index.ts")).remoteAfk,
  }),
  late({
    name: "mobile pairing",
    place: "[data-zorv-panel=mobile-pairing]",
    bring: async () => (await import("../../features/phone/page/pairing/index.ts")).mobilePairing,
  }),
  late({
    name: "code submission",
    place: "#bl4SubmitQebBtn, #qebSubmitModal",
    bring: async () => (await import("../../features/code_submission/page/index.ts")).codeSubmission,
  }),
  late({
    name: "updates",
    place: "[data-zorv-panel=updates-main], #updateBtn",
    bring: async () => (await import("../../features/updates/page/updates_page.ts")).updates,
  }),
  late({
    name: "catalog tools",
    place: "[data-catalog-tools]",
    bring: async () => (await import("../../features/data_catalogs/page/catalog_tools.ts")).catalogTools,
  }),
  late({
    name: "saved data",
    place: "[data-saved-data]",
    bring: async () => (await import("../../features/saved_data/page/index.ts")).savedData,
  }),
  late({
    name: "report",
    place: "[data-zorv-panel=report-main]",
    bring: async () => (await import("../../features/report/page/index.ts")).report,
  }),
];

/** The page's own controls. The workspace goes first: it takes some of what is written out of the page. */
const wiring: readonly (() => void)[] = [
  function workspace() {
    startWorkspace(layout);
  },
  wireClosing,
  wireUnmeantClicks,
  wireListKeys,
  wireBusyFocus,
  wireInvisibleSigns,
  wirePastedCodes,
  wireNumberFields,
  wireNextEntry,
  wireSliders,
  wireUnfoldedLists,
  wireNotices,
  wireWelcome,
  wireTabs,
  wireAnswers,
  wirePanelShortcuts,
  wireAppFinder,
  wireStatus,
  wireWindowOpacity,
  wireViewMenu,
  wireLinks,
  wireActivity,
];

export const statusViews: readonly StatusView[] = [
  gameClosed,
  connection,
  runningModView,
  ...features.flatMap(({ statusViews = [] }) => statusViews),
  bulkProgress,
];

const jobs: readonly GameJob[] = features.flatMap(({ jobs = [] }) => jobs);

/** In the classic layout alone, and once the finder has noted what else the page has. */
async function arrangePanels(): Promise<void> {
  if (workspaceEnabled) return;
  document.body.classList.add("zorv-arranging");
  try {
    (await import("../../page/panel_layout/panel_layout.ts")).startPanelLayout();
  } finally {
    document.body.classList.remove("zorv-arranging");
  }
}

/** Nobody waits for it: the download server may take its time. */
async function lookForUpdates(): Promise<void> {
  const { checkAtStart } = await import("../../features/updates/page/start_check.ts");
  void checkAtStart();
}

const loadFeatures = () =>
  Promise.all(
    features.map(({ name, load }) => attempt(`${name} could not load what was saved`, () => load?.())),
  );

export const startUpSteps: readonly StartUpStep[] = [
  ...wiring.map((run) => ({ run, warning: `${run.name} failed` })),
  ...features.map(({ name, wire }) => ({ run: wire, warning: `${name} failed` })),
  { run: noteControls, warning: "finder failed" },
  { run: arrangePanels, warning: "panel layout failed" },
  { run: () => showProgressOf(jobs), warning: "progress failed" },
  { run: startLanguage, warning: "language failed" },
  { run: loadWindowSettings, warning: "window settings load failed" },
  { run: loadFeatures, warning: "saved settings load failed" },
  { run: () => bridgeStatus(), warning: "bridge status failed" },
  { run: () => startBridgeStatusPolling(jobs), warning: "status polling failed" },
  { run: lookForUpdates, warning: "update check failed" },
  // What comes after it waits until the user has closed the welcome.
  { run: runBootSplash, warning: "boot splash failed" },
  { run: prepareLanguages, warning: "languages failed" },
  { run: prepareLateFeatures, warning: "late features failed" },
];
