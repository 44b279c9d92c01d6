/** The fields beside a delivery: at which level the items come, and how many of each. */

import { boolFromSelect, getInt } from "../../../page/controls/fields.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import type { StatusView } from "../../../page/game/status_views.ts";

interface DeliveryFields {
  /** A choice, or a box to tick. */
  override: HTMLSelectElement | HTMLInputElement;
  level: HTMLInputElement;
  copies: HTMLInputElement;
}

const levelCap = () => bridgeState.gameParameters.item_level_cap;

/** Without a change to the field: somebody may be typing in it. */
export const readCopies = (field: HTMLInputElement): number =>
  getInt(field, { min: 1, max: 50, fallback: 1 });

/** The fields then show what counts, where the user has typed something else. */
export function readDeliveryFields({ override, level, copies }: DeliveryFields) {
  const values = {
    override: override instanceof HTMLInputElement ? override.checked : boolFromSelect(override),
    level: getInt(level, { min: 1, max: levelCap(), fallback: levelCap() }),
    copies: readCopies(copies),
  };
  // Before the game has told its own cap, it may well take what the player has typed.
  if (bridgeState.bridgeOnline) level.value = String(values.level);
  copies.value = String(values.copies);
  return values;
}

/** Fields with `data-item-level` offer no level that the game would refuse. */
export const itemLevelLimits: StatusView = {
  name: "itemLevelLimits",
  part: ({ game_parameters }) => game_parameters,
  show() {
    for (const field of document.querySelectorAll<HTMLInputElement>("[data-item-level]")) {
      field.max = String(levelCap());
    }
  },
};
