/** Saves to try the import with: one as text, and one that is encrypted for its account. */

import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { dump } from "js-yaml";
import type { InventoryEntry } from "../app/features/inventory/shared/inventory.ts";
import { bl4ClientSaveFolderCandidates, encryptSave } from "../app/features/save_files/host/index.ts";
import { backpackFor, gearFor } from "./features/items.ts";

const ACCOUNT = "76561190000000001";

interface Character {
  char_name: string;
  level: number;
  backpack: InventoryEntry[];
  worn: InventoryEntry[];
  lost: InventoryEntry[];
}

const inSlots = (items: readonly InventoryEntry[]) =>
  Object.fromEntries(items.map(({ serial }, slot) => [`slot_${slot}`, { serial }]));

/** As the game has it, as far as anybody here reads it. */
const saveOf = ({ char_name, level, backpack, worn, lost }: Character): string =>
  dump({
    state: {
      char_name,
      experience: [{ type: "Character", level }],
      inventory: {
        items: { backpack: inSlots(backpack) },
        equipped_inventory: { equipped: inSlots(worn) },
      },
      lostloot: { items: inSlots(lost) },
    },
  });

/** Puts them where the game would. */
export async function writePracticeSaves(documents: string) {
  const [own = "", all = ""] = bl4ClientSaveFolderCandidates(documents, ACCOUNT);
  const saves = { text: join(all, "alice.yaml"), encrypted: join(own, "bob.sav"), account: ACCOUNT };
  const items = backpackFor("Alice", 9);
  const alice = { backpack: items.slice(0, 2), worn: gearFor("Alice").slice(4, 5), lost: items.slice(2, 5) };
  const bob = { backpack: items.slice(5, 8), worn: gearFor("Bob").slice(0, 4), lost: items.slice(8) };
  await mkdir(own, { recursive: true });
  await writeFile(saves.text, saveOf({ char_name: "Alice", level: 50, ...alice }));
  await writeFile(saves.encrypted, encryptSave(saveOf({ char_name: "Bob", level: 12, ...bob }), ACCOUNT));
  return saves;
}
