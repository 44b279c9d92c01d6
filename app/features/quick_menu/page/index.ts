import { nameActionsBy } from "../../../page/actions/action_label.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { wireEditor } from "./editor.ts";
import { commandName, followMenu } from "./held_menu.ts";
import { lastCommands, wireLastCommands } from "./last_commands.ts";
import { wireModules } from "./modules.ts";
import { wirePinButtons } from "./pin_buttons.ts";
import { wirePinDialog } from "./pin_dialog.ts";

export { openPinDialog } from "./pin_dialog.ts";

export const quickMenu: PageFeature = {
  name: "quickMenu",
  wire() {
    nameActionsBy(commandName);
    wireEditor();
    wireModules();
    wireLastCommands();
    wirePinButtons();
    wirePinDialog();
    // Whoever opens it should not have to wait for the next poll.
    onTabShown((tab) => tab === "quick-menu" && followMenu());
  },
  statusViews: [lastCommands],
  jobs: [{ isActive: () => false, refresh: followMenu }],
};
