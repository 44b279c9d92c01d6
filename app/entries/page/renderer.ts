import { syncTargets } from "../../features/party/page/index.ts";
import { commandButtons } from "../../page/actions/action_buttons.ts";
import { ZorvListSelection } from "../../page/controls/list_selection.ts";
import { els } from "../../page/elements.ts";
import { ZorvPollCoordinator } from "../../page/game/poll_coordinator.ts";
import { showStatusIn } from "../../page/game/status.ts";
import { ZorvLanguageCatalog } from "../../page/language/catalog.ts";
import { zorvI18n } from "../../page/language/language.ts";
import { ZorvTranslateUi } from "../../page/language/page_translator.ts";
import { startUp } from "../../page/start_up.ts";
import { state } from "../../page/state.ts";
import { switchTab } from "../../page/tabs.ts";
import * as ZorvPanelLayout from "../../page/view/view_preferences.ts";
import { groups, sections } from "../../page/workspace/routes.ts";
import { arriveAt, openPage, revealPanel, workspaceEnabled } from "../../page/workspace/workspace.ts";
import { startUpSteps, statusViews } from "./sequence.ts";

// Until now there was nothing to see, and the browser need not lay out what was still to change.
document.documentElement.hidden = false;

const ZorvWorkspace = workspaceEnabled
  ? { enabled: true, onTabShown: arriveAt, open: openPage, revealPanel, sections, groups, syncTargets }
  : { enabled: false };

// For a look from the browser's console.
Object.assign(window, {
  ZorvWorkspace,
  ZorvPanelLayout,
  commandButtons,
  els,
  state,
  switchTab,
  ZorvListSelection,
  ZorvPollCoordinator,
  ZorvLanguageCatalog,
  zorvI18n,
  ZorvTranslateUi,
});

showStatusIn(statusViews);
void startUp(startUpSteps);
