import { syncTargets } from "../features/party/page/index.ts";
import { commandButtons } from "./actions/action_buttons.ts";
import { ZorvListSelection } from "./controls/list_selection.ts";
import { els } from "./elements.ts";
import { ZorvPollCoordinator } from "./game/poll_coordinator.ts";
import { showStatusIn } from "./game/status.ts";
import { ZorvLanguageCatalog } from "./language/catalog.ts";
import { zorvI18n } from "./language/language.ts";
import { ZorvTranslateUi } from "./language/page_translator.ts";
import { startUpSteps, statusViews } from "./sequence.ts";
import { startUp } from "./start_up.ts";
import { state } from "./state.ts";
import { switchTab } from "./tabs.ts";
import * as ZorvPanelLayout from "./view/view_preferences.ts";
import { groups, sections } from "./workspace/routes.ts";
import { arriveAt, openPage, revealPanel, workspaceEnabled } from "./workspace/workspace.ts";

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
