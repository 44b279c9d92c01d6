/** Through what runs in the game itself: its own menu, and its lobby for friends. */

import { MENU_CLOSES, SLOTS } from "./shared_bodies.ts";
import { panel, step, type TourStep } from "./step.ts";

/** Without a game there are none: then it is their panel. */
const SLOT_PLACES = ["#quickMenuSlotGrid:has(button)", panel("qm-slots")];

export const quickMenuTour: TourStep[] = [
  step("In-game Quick Menu (F7)", SLOTS, ...SLOT_PLACES),
  step(
    "Esc, F6, dock chrome",
    "Esc, F6 and the look of the menu are set in the game itself. This line tells whether what you change here reaches it.",
    "#quickMenuStatus",
  ),
  step(
    "Pages, slots, INV",
    "There are five pages with 21 slots each: keep one for fights, one for loot, one for your friends. “Clear Current Page” empties the one that is open.",
    "#quickMenuPageTabs:has(button)",
    ...SLOT_PLACES,
  ),
  step(
    "Arrange it from the desktop",
    "You can also change slots in the game's own menu. “Refresh From Game” brings over what you have changed there.",
    "#quickMenuRefreshBtn",
  ),
  step(
    "Pin with + QM",
    "Point at a button such as “Max All”, and + QM appears on its edge. It puts the command into the menu, with the values of the moment, and does nothing else.",
    "#tab-boosting [data-action=max_all]",
  ),
  step(
    "Modules & rarity",
    "“Show rarity sliders in the F7 menu” adds the drop odds to the menu in the game, so that you can change them while you play. They count for the whole lobby.",
    panel("qm-modules"),
  ),
  step("Travel closes Quick Menu", MENU_CLOSES, "#travelMapBtn"),
  step(
    "Desktop complements the dock",
    "Here you give the chosen slot a “Command” and, if you like, a label of your own. “Save Slot” takes it into the game, “Clear Slot” empties it. Plan here with room to spare, and play with F7.",
    panel("qm-slot-editor"),
  ),
];

export const afkTour: TourStep[] = [
  step(
    "Set up your AFK lobby",
    "Friends join your game, get levels, money and items, and leave, also while you are away. You need a lobby that they can join, with you as the host. Nothing happens before you press “Start AFK Lobby”.",
    "#afkState",
  ),
  step(
    "Choose what every guest receives",
    "Tick what each guest gets, and set the amounts. Levels are targets: whoever is higher stays there. “Test selected boosts on me” gives all of it to your own character first, and for good.",
    "#afkForm .afk-boosts",
    "#afkForm",
  ),
  step(
    "Add loot from Item Catalog",
    "Select items in the catalog. “Add to AFK loot pool” puts them among those that are drawn, “Add to guaranteed items” among those that everybody gets. “Review AFK list” shows both lists; none of the three starts anything.",
    "[data-afk-source=catalog]",
  ),
  step(
    "Add loot from bookmarks",
    "Choose a folder, select saved items, and press “Add selected to loot” or “Add selected to guaranteed items”. The two buttons below take the whole folder.",
    "#afkBookmarks",
  ),
  step(
    "Set guaranteed items",
    "Every guest gets each item in this list, one code a line. They count towards the size of the delivery; more than 70 items need the password.",
    "#afkGuaranteedCodes",
  ),
  step(
    "Review item codes",
    "This is the loot pool, from which the rest is drawn: one code a line, and a repeated line is one more copy. Read it through, and delete what nobody should get.",
    "#afkCodes",
  ),
  step(
    "Choose how much loot each guest receives",
    "“Guaranteed items + random fill” draws anew for each guest, as many as “Random delivery size” says. “Send all selected items · password above 70” gives everybody both whole lists.",
    "#afkLootMode",
  ),
  step(
    "Run the SHiFT auto-accepter",
    "With “Auto-accept SHiFT friends”, your SHiFT friends get in without you while the lobby runs. Invitations to other games are declined meanwhile.",
    "#afkAutoAccept",
  ),
  step(
    "Optional auto-kick",
    "With “Kick after everyone on the connection finishes”, guests who have everything make room for the next ones. Whoever stands under “Never auto-kick these SHiFT names” may stay. Leave it off if you want to play together.",
    "#afkAutoKick",
  ),
  step(
    "Start and monitor",
    "“Start AFK Lobby” begins at once, also for guests who are already there. Then this place tells who has joined, and what each of them still gets.",
    "#afkStart",
    "#afkState",
  ),
  step(
    "Stop or change selections",
    "While the lobby runs, your choices are locked, so that every guest gets the same. “Stop AFK Lobby” ends it here; then you can change them. What guests have received stays theirs.",
    "#afkStop",
    "#afkState",
  ),
  step(
    "Return to playing",
    "If mouse and keys still belong to the SHiFT menu, “Close SHiFT / restore controls” gives them back to your game.",
    "#afkCloseShift",
  ),
];
