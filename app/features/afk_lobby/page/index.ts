import { onClick } from "../../../page/controls/clicks.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { wireCommands } from "./commands.ts";
import { wireCommunityPicker } from "./community_picker.ts";
import { loadDraft, saveDraft } from "./draft.ts";
import { afkForm, controlOf, readForm, wireForm } from "./form.ts";
import { wireHandOver } from "./hand_over.ts";
import { drawChoice, drawLobby, lobbyView, toggleSettings } from "./lobby_view.ts";
import { afkLootDetails, wireSavedItemPicker } from "./saved_item_picker.ts";

/** Whoever wants to send loot has to choose it first. */
function offerLoot(): void {
  const { loot, codes, guaranteed_codes } = readForm();
  if (loot && !(codes + guaranteed_codes).trim()) afkLootDetails.open = true;
}

export const afkLobby: Omit<PageFeature, "jobs"> = {
  name: "AFK lobby",
  wire() {
    wireForm();
    wireCommands();
    wireSavedItemPicker();
    wireCommunityPicker();
    wireHandOver();
    onClick("#afkShowSettings", toggleSettings);
    controlOf("loot").addEventListener("change", offerLoot);
    afkForm.addEventListener("input", () => {
      drawChoice();
      void saveDraft();
    });
  },
  async load() {
    await loadDraft();
    offerLoot();
    drawLobby();
  },
  statusViews: [lobbyView],
};
