/** A few tips for each tab, in the order in which the chooser offers them. */

import { editorAuthorPage } from "../../../../../publisher.json";
import { openLink } from "../../../../page/header/links.ts";
import { previewDetail } from "../../../inventory/page/index.ts";
import {
  ACTIVITY,
  ARRANGE,
  CONVERT,
  FIND,
  HOARD,
  LANES,
  MAPS,
  MAYHEM,
  MENU_CLOSES,
  MOVEMENT,
  SAVED,
  SCOPE,
  TRAVEL,
} from "./shared_bodies.ts";
import { atToolbar, inLayout, panel, step, type TourStep } from "./step.ts";

interface PageTour {
  tab: string;
  label: string;
  steps: TourStep[];
}

/** Where the panels can't be arranged, the last tip is how one gets on. */
const arranging = (tab: string): TourStep =>
  inLayout(
    step(
      "Navigate related tools",
      "Each tool has a page of its own, and related ones stand together in the sidebar. Ctrl+K finds one certain control, and “Back” returns to the page before. Text size and spacing are in App → View.",
      "#workspaceNavigation",
      "#workspaceMenuBtn",
    ),
    atToolbar(tab, "Layout tip", ARRANGE),
  );

const DROPS =
  "“Drop My Backpack” empties your own backpack onto the ground, where anybody can take it. “Shinies: Deliver” sends shinies to the chosen players, and “Shinies: Drop” throws them on the ground.";

const GROUND =
  "First look around whom it works. “Pull Loot Here” brings the drops to your feet, and “Hide Ground Loot” moves them off the map. “Delete Ground Items” removes them for good, for everybody.";

/** The layouts have a name of their own for it. */
const difficulty = (title: string): TourStep => step(title, MAYHEM, panel("boost-uvh"));

export const pageTours: readonly PageTour[] = [
  {
    tab: "boosting",
    label: "Boosting",
    steps: [
      step("Connection & scope", SCOPE, panel("boost-target")),
      inLayout(
        step("Home and task pages", FIND, ".workspace-home-grid"),
        step(
          "Essentials",
          `“Max All” raises the levels, money and unlocks of whoever is chosen, and that can't be undone. For less at a time, there are buttons in the panels below.\n\n${DROPS}`,
          panel("boost-essentials"),
        ),
      ),
      step("Ground Loot", inLayout(`${GROUND}\n\n${DROPS}`, GROUND), panel("boost-ground-loot")),
      step(
        "Chests & Vendors",
        "“Open Golden Chest” needs no key. As the host you can also spawn a chest, or end the waiting time of the Black Market with “Clear BM Cooldown”. “Vendor Refresh — Experimental” counts for the whole lobby.",
        panel("boost-farm"),
      ),
      inLayout(difficulty("Mayhem unlocks and UVH"), difficulty("UVH 1–7")),
      step(
        "Challenges",
        "Find one by category or by a word, then press “Complete Selected” or “Complete Category”, and read the question before you say yes. It counts for everybody who is in the lobby, and for good; you have to be the host, or alone.",
        panel("boost-challenges"),
      ),
      step(
        "Rarity drop weights",
        "A higher weight makes that rarity drop more often, for the whole lobby. The game changes once you press “Apply”, or “Only Legendary”. “Reset All” brings back the usual odds.",
        panel("boost-rarity"),
      ),
      inLayout(
        step(
          "Enemy Actions",
          "“Kill All Enemies” clears whatever attacks you now. What you have spawned yourself is cleaned up on a page of its own: “Spawn & clean up actors”.",
          panel("boost-cheats"),
        ),
        step(
          "Combat, experience, and currency",
          "Levels, money and storage for whoever is chosen, one button each: “Max Character Level”, “Max Cash”, “Max SDU”. None of it can be undone. “Kill All Enemies” clears whatever attacks you now.",
          panel("boost-cheats"),
        ),
      ),
      step(
        "Combat XP",
        "Set a “Multiplier”, then turn on “Combat XP Multiplier”: each kill gives that much more experience. It does not follow the chosen player. Press the button again to turn it off.",
        panel("boost-combat-xp"),
      ),
      step(
        "Backpack / Bank Size",
        "Set both sizes, then press “Set Capacity for Chosen Players” or “Apply to All Party”. “Automatic Backpack and Bank Size for Party” does it for whoever joins later, too. Make a backpack smaller only once it is empty enough.",
        panel("boost-inventory"),
      ),
      step(
        "Serial Rewards",
        "Paste item codes, one a line, choose who receives them, and press the button below. The items go straight into the backpack, so the game has to run with a character loaded.",
        panel("boost-serial"),
      ),
      step(
        "Debug camera",
        "“Toggle Debug Cam” lets you look around while your character stays where it is; nobody else sees it. If you are stuck in it, press “Disable Debug Cam”. “Teleport Pawn to Cam” works for the host alone.",
        panel("boost-debug"),
      ),
      step(
        "Late Join Character",
        "Choose the friend who has joined without a character, and try “Load Character (late join)” first: it brings in his own. “Create Level 1 Character” gives him a new one. Depending on the game's version, neither may work.",
        panel("boost-late-join"),
      ),
      arranging("boosting"),
    ],
  },
  {
    tab: "serial-tools",
    label: "Serial Tools",
    steps: [
      step("Convert & decode", CONVERT, "#serialToolsInput"),
      step("Bookmarks", SAVED, panel("serial-bookmarks")),
      step(
        "Validate",
        "Paste a code and press “Validate Basic”, or a whole list and “Validate Bulk”: it tells what the game would quietly drop. Nothing is sent to anybody by it.",
        "#validatorBasicInput",
      ),
      step(
        "Delivery & + QM",
        "Select items, choose who gets them under “Send to”, and press “Send selected items”. The game has to run for it. “Quick Menu shortcuts” puts the same into the game's F7 menu.",
        "#savedSendBtn",
      ),
      arranging("serial-tools"),
    ],
  },
  {
    tab: "inventory",
    label: "Inventory",
    steps: [
      step(
        "Load a player's bags",
        "Choose a party player, then press “Refresh Inventory” while you are in the game. Other players' bags are read best when you are the host. Looking takes nothing away.",
        "#invRefreshBtn",
      ),
      step(
        "Browse & filter",
        "Type a word, pick a kind, or open “Filter” for rarity, damage and maker. That only changes what you see here, never what is in the backpack.",
        "#invSearch",
      ),
      {
        ...step(
          "Item detail & give",
          "Click an item, choose a player and how many, and press “Send to Game”: he gets copies, and the item itself stays where it is.",
          "#invDetail > .send",
        ),
        preview: previewDetail,
      },
      {
        ...step(
          "Send elsewhere",
          "“Open Tarv Editor” takes the item there, to be changed part by part; “Open in Give Items by Serial” and “Open in Serial Tools” take its code along. The one in the backpack stays as it is.",
          "#invDetail :has(> #invOpenEditorBtn)",
        ),
        preview: previewDetail,
      },
      step(
        "Capacity note",
        "More items than the backpack has room for? They still count, but new ones may get lost. Make it larger first, or drop something.",
        "#invBackpackCount",
      ),
    ],
  },
  {
    tab: "bl4-codes",
    label: inLayout("Item Catalog", "BL4 Codes"),
    steps: [
      step(
        "Browse offline",
        "These items are here without the game as well. A click selects one; the boxes add more. The search and “Browse catalog” find what you are after, and selecting gives nothing to anybody yet.",
        "#bl4Cards",
      ),
      step(
        "Select & inspect",
        "“Validate Selected Code” tells whether the game accepts the item that you have selected. Modded ones may be dropped by it, so look before you send. It sends nothing itself.",
        "#bl4ValidateBtn",
        "#bl4OpenCode",
      ),
      step(
        "Delivery panel",
        "Choose who gets the selected items, press the button, and confirm: they go straight into the backpack. Borderlands 4 has to run, with a character loaded.",
        "#bl4SendButtonRow",
      ),
      step(
        "+ QM & submit",
        "“Submit Your Code to QEB” offers an item of your own to that list, for everybody to find. Under “Copy, save or pin the list”, + QM puts the selected items into the game's F7 menu.",
        "#bl4SubmitQebBtn",
      ),
    ],
  },
  {
    tab: "tarv-editor",
    label: "Tarv Editor",
    steps: [
      step(
        "Tarv Editor",
        "“Edit a save” opens one of your characters, and copies the save before it is changed. “Build an item” puts an item together part by part, and touches no save.",
        panel("tarv-editor-main"),
      ),
      {
        ...step(
          "Credits",
          "People make these tools in their free time. If one has helped you, tell them.",
          panel("credits-main"),
        ),
        links: [{ label: "Thank the Tarv Editor's author", press: () => openLink(editorAuthorPage) }],
      },
    ],
  },
  {
    tab: "item-pool",
    label: "Item Pool",
    steps: [
      step(
        "Find pools",
        "A pool is what a boss or a chest may drop. Search for one or choose a category; Ctrl or Shift selects several. Selecting alone drops nothing.",
        "#itempoolSearch",
      ),
      step(
        "Spawn near you",
        "Set “Level” and “Quantity”, and press “Spawn Selected Item Pool(s)”: the loot lands on the ground, and whoever is there can take it. “Spawn All Filtered” takes the whole list; “Cancel Bulk Spawn” stops it.",
        "#spawnItempoolBtn",
      ),
      step(
        "+ QM pin",
        "+ QM on this button puts the spawn into the game's F7 menu, with the pools, level and quantity of the moment. Nothing drops until you use it there.",
        "#spawnItempoolBtn",
      ),
      step(
        "Focused workspace",
        "Too much at once can slow the game down. “Delay (s)” puts a pause in between, “Items / tick” says how many come together, and “Spit” where they fly.",
        "#itempoolDelay",
      ),
    ],
  },
  {
    tab: "dev-spawner",
    label: "Dev Spawner",
    steps: [
      step(
        "Pick → spawn",
        "Search, or choose a category, and click an actor. “Spawn Selected” brings it into your game, where everybody in the lobby meets it. “Clear Spawned Actors” takes them all away again.",
        "#devActorRows",
      ),
      step(
        "Spawn settings",
        "“Aggro Mode” says whom they attack: “Passive” is safe to look at, “Attack Party” means all of you, and in “Free For All” they fight each other. “Count” and “Distance” say how many, and how far from you.",
        "#devAggroMode",
      ),
      step(
        "Status & favorites",
        "“★ Favorite” keeps the selected actor here, under a label and a note of your own. One click on it then spawns it at once.",
        "#devFavoriteStrip",
      ),
      step(
        "Setup / Barrel / Advanced",
        "“Run Barrel Logo” writes your text with barrels into the game, where everybody in the lobby sees it. The readings under Setup / Inspect only help when an actor does not appear.",
        "#devLogoText",
      ),
      inLayout(
        arranging("dev-spawner"),
        step(
          "Panels mode",
          "“Panels” takes this page apart into panels that you place yourself, and “Fixed” puts it together again. Your game does not notice.",
          "#tab-dev-spawner .dev-layout-toggle",
          "#tab-dev-spawner .zorv-layout-toolbar",
        ),
      ),
    ],
  },
  {
    tab: "hoard-builder",
    label: "Hoard Builder",
    steps: [
      step(
        "Build waves",
        "A hoard is a row of waves. “+ Add Wave” makes the next one; click a wave to choose it for the enemies that you add. Nothing of it appears in the game before you start it.",
        "#hoardWaveList",
        "#hoardAddWaveBtn",
      ),
      step(
        "Click to add enemies",
        "Search for an enemy and double-click it, or select some and press “Add Selected”: they join the chosen wave. “Add this many” says how many of each.",
        "#hoardActorPicker",
      ),
      step("Run the plan", HOARD, "#hoardRun"),
      step(
        "Save favorites",
        "“Save Full Plan” keeps all waves under a name, “Save Selected Wave” the chosen one. “Load (Replaces Plan)” takes the place of what you have built, so save that first.",
        "#hoardFavoriteSelect",
      ),
      step(
        "Clear & safety",
        "Too much for you or your computer? “Emergency Clear” stops the waves and removes every spawned enemy at once. Your loot stays.",
        "#hoardClearBtn",
      ),
    ],
  },
  {
    tab: "map-travel",
    label: "Map Travel",
    steps: [
      step("Maps then stations", MAPS, "#travelMapSearch"),
      step("Travel buttons", TRAVEL, "#travelStationBtn"),
      step(
        "Fog buttons",
        "“Party Reveal Map” uncovers the map for your guests, “Host Clear Fog” for you as the host. “Hide Fog” only changes what you see yourself, and “Show Fog” brings it back.",
        "[data-action=party_reveal_start]",
      ),
      step(
        "Favorites workflow",
        "Select a place and press “Travel Favorite”: the whole party comes along. “Save Label/Note” keeps a name of your own for it, and “Remove Favorite” only takes it off this list.",
        panel("travel-favorites"),
      ),
      step(
        "XYZ location bookmarks",
        "“Save Here” keeps the very spot where you stand, under the name that you type. “Go Selected” takes you back to it, on the same map only.",
        panel("travel-xyz"),
      ),
      step("Quick Menu note", MENU_CLOSES, "#travelMapBtn"),
    ],
  },
  {
    tab: "player-movement",
    label: "Player Movement",
    steps: [
      step("Apply is what counts", MOVEMENT, panel("move-presets")),
      step(
        "Speed, jump, gravity",
        "“Speed Scale” and “Walk / Ground Speed” count once you press “Apply Movement Settings”. Jump and gravity are in Jump / Gravity below, and work the same way.",
        '[data-block="speed"]',
      ),
      step(
        "Infinite Jump",
        "With “Infinite Jump”, you jump again in the air, as often as you like. Press it once more to turn it off.",
        "#infiniteJumpToggleBtn",
      ),
      step(
        "Wall, glide, world",
        "“Set Time” slows down or speeds up time for everybody in the lobby, and “Reset Time” brings back the usual pace. With “Toggle No Target”, enemies take no notice of you.",
        panel("move-world"),
      ),
      step(
        "Teleport party",
        "Choose a player, then “Selected → Me” brings him to you, and “Me → Selected” takes you to him. “All → Me” gathers everybody at once, so tell your friends first.",
        panel("move-teleport"),
      ),
      arranging("player-movement"),
    ],
  },
  {
    tab: "activity",
    label: "Activity Log",
    steps: [
      step("Activity Log", ACTIVITY, panel("activity-log")),
      step(
        "Bridge raw status",
        "Game Connection Details has every answer of the game, word for word. You need it only when somebody who helps you asks for it.",
        "#gameDetails",
      ),
      step(
        "When to use it",
        "Something does not arrive? Press “Refresh Status” first: it only asks the game whether it is there. Often a character still has to be loaded.",
        "#refreshActivityBtn",
      ),
    ],
  },
  {
    tab: "mobile-gateway",
    label: "Mobile Gateway",
    steps: [
      step(
        "Pairing QR",
        "Scan this picture with the app on your phone, in the same Wi‑Fi: then the phone can do what this window does. Brassfern and the game have to keep running here.",
        ".phone-scan",
      ),
      step(
        "Address & code",
        "Whoever has this code gets in, so show it only to people whom you would hand your controller. “New Pairing Code” makes the old one worthless; your own phone has to scan again then, too.",
        "#mobileGatewayCode",
      ),
      step(
        "Install vs pair",
        "There are two pictures: “Install QR” brings the app onto the phone, and the pairing QR on this page connects it. Without the app, the second one is of no use.",
        "#tab-mobile-gateway [data-mobile-app]",
      ),
    ],
  },
  {
    tab: "report",
    label: "Report",
    steps: [
      step(
        "Fill the form",
        "Say in a few words what happened, and below how to make it happen again. It all stays on your computer until you share it yourself.",
        "#reportTitle",
      ),
      step(
        "Diagnostics & preview",
        "“Refresh Preview” shows the whole text that you would share. Read it first, and take out what is nobody else's business.",
        "#reportPreview",
      ),
      step(
        "Share a report in Discord",
        "“Copy Report and Open Discord” copies the text and opens the place where people answer. Paste it there; the button itself sends nothing.",
        "#reportDiscordBtn",
      ),
    ],
  },
  {
    tab: "updates",
    label: "Updates",
    steps: [
      {
        ...step("Three update lanes", LANES, "#updatesState"),
        sdk: true,
      },
      step(
        "Desktop app update",
        "“Download Update” fetches the newest Brassfern, as soon as there is a newer one. Your saved items and settings stay.",
        "#updateDownloadBtn",
      ),
      step(
        "SDK mod install",
        "“Install / Update SDK Mod” puts the part that speaks to the app into the game's folder. Export a backup and close Borderlands 4 first; start it again afterwards.",
        "#installSdkModBtn",
      ),
      step(
        "Cache vs saved settings",
        "“Export Settings Backup” puts your saved items, favorites and settings into one file. “Clear Catalog Cache” deletes only downloaded lists, which come again; what you have saved stays.",
        "#savedDataBackupBtn",
      ),
    ],
  },
];
