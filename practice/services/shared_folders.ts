/** What others have shared before. */

import { createHash } from "node:crypto";
import type { CommunityFolder } from "../../app/features/community/shared/index.ts";
import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import { codeOfText } from "../features/item_codes.ts";
import { backpackFor } from "../features/items.ts";
import { inventedItems } from "./invented_items.ts";

/**
 * The last place is the test that picks the shelf's items from the common stock.
 */
type Shelf = [title: string, creator: string, notes: string, isOnIt: (item: InventoryEntry) => boolean];

/**
 * The tests don't exclude each other, so one item may lie on several shelves. An item without a
 * level counts as level 0 and passes the test for the first ten.
 */
const SHELVES: readonly Shelf[] = [
  [
    "Vantrell or Nothing",
    "Marrow",
    "Everything from one maker. Sort it yourself, I never do.",
    ({ manufacturer }) => manufacturer === "Vantrell",
  ],
  [
    "First Ten Levels",
    "Aunt Pell",
    "For a friend who starts late. Nothing in here is above level 10.\n\nTake the shields first.",
    ({ level = 0 }) => level <= 10,
  ],
  ["Loud and Legendary", "Marrow", "One subfolder for each kind.", ({ rarity }) => rarity === "Legendary"],
  ["Ice Cupboard", "Quill", "Cryo only. Keep the door shut.", ({ damage_type }) => damage_type === "Cryo"],
  ["Jars of Moonlight", "Quill", "", ({ display_name }) => display_name === "Jar of Moonlight"],
];

/**
 * Together these ask for 110 × 6 = 660 items, in one folder for each day.
 */
const DAYS = 110;
const ITEMS_A_DAY = 6;

/** So long that the game can't be given it. */
const ENDLESS = codeOfText(`13, 0, 1, 50| 2, 7|| ${"{3} ".repeat(9000)}|`);

/**
 * The subfolders are derived from the items, each once and in the order of first appearance. Items
 * at the top carry an empty name, so a folder with nothing but those lists one empty string, and a
 * folder without items lists none.
 */
const folderOf = (
  title: string,
  creator: string,
  description: string,
  items: CommunityFolder["items"],
): CommunityFolder => ({
  version: 1,
  title,
  creator,
  description,
  folders: [...new Set(items.map(({ folder }) => folder))],
  items,
});

/**
 * A missing name or serial becomes an empty string.
 */
const shared = (folder: string, { display_name = "", serial = "" }: InventoryEntry) => ({
  name: display_name,
  folder,
  serial,
});

/**
 * Guns alone are divided further: the type "Shotgun" would give "Guns / Shotgun", while any other
 * category is the subfolder's name itself.
 */
const shelfOf = ({ category = "", item_type }: InventoryEntry): string =>
  category === "Guns" ? `${category} / ${item_type}` : category;

/** The newest last. */
export function sharedFolders(): CommunityFolder[] {
  // Drawn once, so that all shelves choose from the same items.
  const stock = backpackFor("the community", 900);
  return [
    ...Array.from({ length: DAYS }, (_, day) =>
      folderOf(
        `Daily Drop, Day ${day + 1}`,
        "The Drop Desk",
        "",
        backpackFor(`day ${day}`, ITEMS_A_DAY).map((item) => shared("", item)),
      ),
    ),
    folderOf("The Longest Sentence", "Quill", "It does not end. Do not try to equip it.", [
      { name: "An endless SMG", folder: "", serial: ENDLESS },
      ...inventedItems.slice(0, 2).map(({ name, serial }) => ({ name, folder: "", serial })),
    ]),
    ...SHELVES.map(([title, creator, notes, isOnIt]) =>
      folderOf(
        title,
        creator,
        notes,
        stock.filter(isOnIt).map((item) => shared(shelfOf(item), item)),
      ),
    ),
    folderOf(
      "One of Each",
      "Aunt Pell",
      "The whole museum, with pictures of the pretty ones.",
      inventedItems.map(({ name, serial }) => ({ name: `My ${name}`, folder: "", serial })),
    ),
  ];
}

/** The same folder has the same id each time, so that links and saved items still find it. */
export function idOf({ title }: CommunityFolder): string {
  // The title alone decides, so folders with equal titles share an id, and a new title means a new
  // id. The digits 12 and 16 of the hash give way to a 4 and an 8, which gives the id the form of
  // a version 4 UUID.
  const digits = createHash("sha256").update(title).digest("hex");
  return [
    digits.slice(0, 8),
    digits.slice(8, 12),
    `4${digits.slice(13, 16)}`,
    `8${digits.slice(17, 20)}`,
    digits.slice(20, 32),
  ].join("-");
}
