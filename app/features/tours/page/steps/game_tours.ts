/** Through what runs in the game itself: its own menu, and its lobby for friends. */

import { panel, step, type TourStep } from "./step.ts";

/** Without a game there are none: then it is their panel. */
const SLOTS = ["#quickMenuSlotGrid:has(button)", panel("qm-slots")];

export const quickMenuTour: TourStep[] = [
  step(
    "In-game Quick Menu (F7)",
    "Press F7 in the game, and your commands are there. You need no second screen for them.",
    ...SLOTS,
  ),
  step(
    "Esc, F6, dock chrome",
    "These belong to the menu in the game. This line tells whether what you change here reaches it.",
    "#quickMenuStatus",
  ),
  step(
    "Pages, slots, INV",
    "Five pages with 21 slots each: keep one for fights, one for loot, one for your friends.",
    "#quickMenuPageTabs:has(button)",
    ...SLOTS,
  ),
  step(
    "Arrange it from the desktop",
    "Slots can be changed here and in the game. This brings over what you have changed there.",
    "#quickMenuRefreshBtn",
  ),
  step(
    "Pin with + QM",
    "Point at a button, and + QM appears on its edge. It puts the command into the menu, with the values of the moment.",
    "#tab-boosting [data-action=max_all]",
  ),
  step(
    "Modules & rarity",
    "Change your luck in the middle of a fight: the rarity sliders can come along into the game.",
    panel("qm-modules"),
  ),
  step(
    "Travel closes Quick Menu",
    "A new map takes the menu with it. Press F7 again once you have arrived.",
    "#travelMapBtn",
  ),
  step(
    "Desktop complements the dock",
    "Plan here with room to spare, and play with F7. Both show the same slots.",
    panel("qm-slot-editor"),
  ),
];

export const afkTour: TourStep[] = [
  step(
    "Set up your AFK lobby",
    "Friends join, get levels, money and items, and leave. You need not be there.",
    "#afkState",
  ),
  step(
    "Choose what every guest receives",
    "Set it once, and each guest gets the same. Nobody is set back: higher levels stay.",
    "#afkForm .afk-boosts",
    "#afkForm",
  ),
  step(
    "Add loot from Item Catalog",
    "Choose items in the catalog, and hand them over here: each guest finds them in the backpack.",
    "[data-afk-source=catalog]",
  ),
  step(
    "Add loot from bookmarks",
    "Your saved items make good gifts. A whole folder goes in with one click.",
    "#afkBookmarks",
  ),
  step(
    "Set guaranteed items",
    "What is in this list, every guest gets for certain, however the dice fall.",
    "#afkGuaranteedCodes",
  ),
  step(
    "Review item codes",
    "From this pool the rest is drawn. An item that stands here twice comes twice as often.",
    "#afkCodes",
  ),
  step(
    "Choose how much loot each guest receives",
    "A random draw surprises, and fits into every backpack. Or give all that you have chosen.",
    "#afkLootMode",
  ),
  step(
    "Run the SHiFT auto-accepter",
    "Friends come in without you: their requests are accepted while you are away.",
    "#afkAutoAccept",
  ),
  step(
    "Optional auto-kick",
    "Makes room for the next friends. Whoever is named below may stay.",
    "#afkAutoKick",
  ),
  step(
    "Start and monitor",
    "From here it runs by itself. Large letters tell who is there, and what is still to come.",
    "#afkStart",
    "#afkState",
  ),
  step(
    "Stop or change selections",
    "While the lobby runs, your choices are locked, so that all guests get the same. Stop it here to change them.",
    "#afkStop",
    "#afkState",
  ),
  step(
    "Return to playing",
    "Mouse and keys still belong to the SHiFT menu? This gives them back to you.",
    "#afkCloseShift",
  ),
];
