/** The saves of the practice game's characters: to import their items, and for the game itself to load. */

import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { InventoryEntry } from "../app/features/inventory/shared/inventory.ts";
import { bl4ClientSaveFolderCandidates, encryptSave } from "../app/features/save_files/host/index.ts";
import { type CharacterSave, textOfSave } from "./character_save.ts";
import { recordsOf } from "./features/character_saves.ts";
import { backpackFor, gearFor } from "./features/items.ts";
import { missions } from "./features/missions.ts";
import { inventedItems } from "./services/invented_items.ts";

const ACCOUNT = "76561190000000001";

type Item = Pick<InventoryEntry, "serial">;

/**
 * An item's place in the list gives its slot, so two items become `slot_0` and `slot_1`, and an
 * empty list becomes an empty object.
 */
const inSlots = (items: readonly Item[]) =>
  Object.fromEntries(items.map(({ serial }, slot) => [`slot_${slot}`, { serial }]));

/** As the game begins, in the middle of the story. */
const { progress, tracked } = missions.start({ party: [], commands: [] }).missions;

interface Items {
  backpack: Item[];
  worn: Item[];
  lost: Item[];
}

/**
 * Characters differ only in guid, name, level and items. The specialization level, the missions,
 * the world state and the map are the same for each, and `progress` is worked out once when the
 * module loads.
 */
const saveOf = (
  guid: string,
  name: string,
  level: number,
  { backpack, worn, lost }: Items,
): CharacterSave => ({
  state: {
    char_guid: guid,
    char_name: name,
    experience: [
      { type: "Character", level },
      { type: "Specialization", level: 300 },
    ],
    inventory: {
      items: { backpack: inSlots(backpack) },
      equipped_inventory: { equipped: inSlots(worn) },
    },
    lostloot: { items: inSlots(lost) },
  },
  missions: {
    tracked: tracked.current,
    records: recordsOf(progress),
    world_state: { EmberCoast_P: ["The wreck is open"] },
  },
  map_fog: { Brasshaven_P: "00f7ff30", EmberCoast_P: "fffffff0" },
});

/** Puts them where the game would. */
export async function writePracticeSaves(documents: string) {
  const [own = "", all = ""] = bl4ClientSaveFolderCandidates(documents, ACCOUNT);
  // The slices below share out this one list without overlap: places 0 and 1 go to Alice's
  // backpack, 2 to 4 to her lost loot, 5 to 7 to Bob's backpack, and what is left from 8 on to his
  // lost loot. Change one range and its neighbours must follow, or both characters hold the same
  // item.
  const items = backpackFor("Alice", 9);
  const alice = saveOf("5B1F0C2E7D4A4E0B9C6D3A8F1E2D4C5B", "Alice", 50, {
    // The application knows these by name, and the game its own.
    backpack: [...inventedItems, ...items.slice(0, 2)],
    worn: gearFor("Alice").slice(4, 5),
    lost: items.slice(2, 5),
  });
  const bob = saveOf("C0FFEE00-1234-4ABC-8DEF-0123456789AB", "Bob", 12, {
    backpack: items.slice(5, 8),
    worn: gearFor("Bob").slice(0, 4),
    lost: items.slice(8),
  });
  const saves = {
    /** All saves lie below it. */
    root: all,
    folder: own,
    account: ACCOUNT,
    text: join(all, "alice.yaml"),
    alice: join(own, "1.sav"),
    bob: join(own, "2.sav"),
  };
  // The folders must be there before the first write. Making the inner one also makes `all`, which
  // holds the plain text save.
  await mkdir(own, { recursive: true });
  await writeFile(saves.text, textOfSave(alice));
  // Encrypted for `ACCOUNT`, which is returned with the paths because whoever reads the file needs
  // the same account.
  await writeFile(saves.alice, encryptSave(textOfSave(alice), ACCOUNT));
  await writeFile(saves.bob, encryptSave(textOfSave(bob), ACCOUNT));
  return saves;
}
