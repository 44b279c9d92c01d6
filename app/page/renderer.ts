import { els } from "./elements.ts";
import { ZorvListSelection } from "./list_selection.ts";
import { ZorvPollCoordinator } from "./poll_coordinator.ts";
import { startUpSteps, statusViews } from "./sequence.ts";
import { startUp } from "./start_up.ts";
import { state } from "./state.ts";
import { showStatusIn } from "./status.ts";
import { switchTab } from "./tabs.ts";

// For a look from the browser's console.
Object.assign(window, { els, state, switchTab, ZorvListSelection, ZorvPollCoordinator });

showStatusIn(statusViews);
await startUp(startUpSteps);
