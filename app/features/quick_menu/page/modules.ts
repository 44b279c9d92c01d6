/** What the Quick Menu's panel in the game shows besides its slots. */

import { answerTo } from "../../../page/actions/answers.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { changeMenu, menuState, onMenuChanged, readMenu } from "./held_menu.ts";

const { quickMenuRarityPanelEquip, quickMenuModulesStatus } = elementGroup({
  quickMenuRarityPanelEquip: "input",
  quickMenuModulesStatus: "p",
});

function draw(): void {
  const isEquipped = menuState.quickMenuSnapshot?.layout.chrome?.rarity_panel_equipped === true;
  quickMenuRarityPanelEquip.checked = isEquipped;
  const state = isEquipped ? "equipped on F7" : "unequipped (hidden on F7)";
  setLine(quickMenuModulesStatus, `Rarity panel: ${state}`, isEquipped ? "ok" : "");
}

async function equipRarityPanel(isEquipped: boolean): Promise<void> {
  const click = answerTo(quickMenuRarityPanelEquip);
  click.tell({
    text: isEquipped ? "Equipping rarity sliders on F7..." : "Unequipping rarity sliders from F7...",
  });
  // The game takes the menu whole. What the player has changed there since the last reading must stay.
  const change = async () => {
    const { ok, message } = await readMenu();
    const menu = menuState.quickMenuSnapshot;
    if (!ok || !menu) throw new Error(message);
    const { pages, edit_mode, drop_lock, chrome } = menu.layout;
    return {
      pages,
      page: menuState.quickMenuPage,
      edit_mode,
      drop_lock,
      chrome: { ...chrome, rarity_panel_equipped: isEquipped },
    };
  };
  await changeMenu("quick_menu_set_layout", change, click);
  draw();
}

export function wireModules(): void {
  onMenuChanged(draw);
  quickMenuRarityPanelEquip.addEventListener("change", () =>
    equipRarityPanel(quickMenuRarityPanelEquip.checked),
  );
}
