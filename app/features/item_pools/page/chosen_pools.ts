/** What the page's controls say: which item pools, and how their items come. The Quick Menu's pins need it early. */

import { getInt, getValue, takeFloat, takeInt } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { stateSlice } from "../../../page/state.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { ItemPool } from "../shared/item_pools.ts";

const { itempoolList, itempoolLevel, itempoolCount, itempoolDelay, itempoolItemsPerTick, itempoolSpit } =
  elementGroup({
    itempoolList: "select",
    itempoolLevel: "input",
    itempoolCount: "input",
    itempoolDelay: "input",
    itempoolItemsPerTick: "input",
    itempoolSpit: "select",
  });

export { itempoolCount, itempoolList };

export const poolState = stateSlice({ itemPools: [] as ItemPool[] });

/** The game takes no more at once. */
export const MOST_POOLS = 200;

const namesIn = (rows: Iterable<HTMLOptionElement>): string[] => [
  ...new Set(Array.from(rows, ({ value }) => value).filter(Boolean)),
];

export const selectedItemPoolNames = (): string[] => namesIn(itempoolList.selectedOptions);

/** Of all pools that the list shows; one without a name can't be spawned. */
export const filteredItemPoolNames = (): string[] => namesIn(itempoolList.options);

export function itemPoolFields(): Payload {
  const { item_level_cap: cap } = bridgeState.gameParameters;
  // Before the game has told its own cap, it may well take what the player has typed.
  const levelIn = bridgeState.bridgeOnline ? takeInt : getInt;
  return {
    itempool_level: levelIn(itempoolLevel, { min: 1, max: cap, fallback: cap }),
    itempool_count: takeInt(itempoolCount, { min: 1, max: 100, fallback: 1 }),
    itempool_delay: takeFloat(itempoolDelay, { min: 0, max: 5, fallback: 0 }),
    itempool_items_per_tick: takeInt(itempoolItemsPerTick, { min: 1, max: 25, fallback: 1 }),
    itempool_spit: getValue(itempoolSpit) || "forward",
  };
}

export const quickMenuItemPoolPayload = (): Payload => ({
  itempool_name: selectedItemPoolNames()[0] ?? "",
  ...itemPoolFields(),
});

export const allFilteredPayload = (): Payload => ({
  itempool_names: filteredItemPoolNames().slice(0, MOST_POOLS),
  ...itemPoolFields(),
});

export function itemPoolDisplayName(name: string): string {
  const pool = poolState.itemPools.find(({ itempool }) => itempool === name);
  return textOf(pool?.display_name, pool?.name, name) || "Spawn Item Pool";
}
