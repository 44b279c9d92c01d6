/**
 * What the page consists of, in fixed orders. A feature joins by a line in each that it has a part in.
 */

import { wireBoostButtons } from "../features/boosts/page/boost_buttons.ts";
import { levelLimits, wireBoostFields } from "../features/boosts/page/boost_fields.ts";
import { debugCamera, wireDebugCamera } from "../features/boosts/page/debug_camera.ts";
import { deletedBackpack } from "../features/boosts/page/deleted_backpack.ts";
import { liveModViews, wireLiveMods } from "../features/boosts/page/live_mods.ts";
import { challengeList, wireChallengeList } from "../features/challenges/page/challenge_list.ts";
import {
  challengeRun,
  challengeRunWatch,
  wireChallengeRun,
} from "../features/challenges/page/challenge_run.ts";
import { wireCombat } from "../features/combat/page/combat.ts";
import { party, wireParty } from "../features/party/page/party.ts";
import { playerReadback } from "../features/party/page/readback.ts";
import { wireTargetPickers } from "../features/party/page/target_pickers.ts";
import { locationBookmarks, wireLocationBookmarks } from "../features/travel/page/location_bookmarks.ts";
import { vehicles, wireVehicles } from "../features/vehicles/page/vehicles.ts";
import { wireActivity } from "./activity/activity.ts";
import { bulkProgressViews, watchedBulkJobs } from "./bulk_progress/bulk_progress.ts";
import { wireSupportPanel } from "./header/support_panel.ts";
import { loadWindowSettings, wireWindowOpacity } from "./header/window_opacity.ts";
import { wireLinks } from "./links.ts";
import type { StartUpStep } from "./start_up.ts";
import { bridgeStatus, wireStatus } from "./status.ts";
import { startBridgeStatusPolling } from "./status_polling.ts";
import type { StatusView, WatchedJob } from "./status_views.ts";
import { wireTabs } from "./tabs.ts";
import { wireViewMenu } from "./view/view_menu.ts";
import { runBootSplash, wireWelcome } from "./welcome/welcome.ts";
import { startWorkspace, wirePanelShortcuts } from "./workspace/workspace.ts";

/** Every control answers before the first data comes. */
export const wiring: readonly (() => void)[] = [
  startWorkspace,
  wireWelcome,
  wireTabs,
  wirePanelShortcuts,
  wireStatus,
  wireParty,
  wireTargetPickers,
  wireBoostButtons,
  wireBoostFields,
  wireLiveMods,
  wireDebugCamera,
  wireWindowOpacity,
  wireViewMenu,
  wireSupportPanel,
  wireLinks,
  wireActivity,
  wireLocationBookmarks,
  wireVehicles,
  wireCombat,
  wireChallengeList,
  wireChallengeRun,
];

/** Who hears of each status that is read. */
export const statusViews: readonly StatusView[] = [
  party,
  playerReadback,
  levelLimits,
  ...liveModViews,
  debugCamera,
  deletedBackpack,
  ...bulkProgressViews,
  locationBookmarks,
  vehicles,
  challengeList,
  challengeRun,
];

/** What makes the page read the status more often. */
export const watchedJobs: readonly WatchedJob[] = [...watchedBulkJobs, challengeRunWatch];

export const startUpSteps: readonly StartUpStep[] = [
  ...wiring.map((run) => ({ run, warning: `${run.name} failed` })),
  { run: loadWindowSettings, warning: "window settings load failed" },
  { run: () => bridgeStatus(), warning: "bridge status failed" },
  { run: () => startBridgeStatusPolling(watchedJobs), warning: "status polling failed" },
  // What comes after it waits until the user has closed the welcome.
  { run: runBootSplash, warning: "boot splash failed" },
];
