/** A few tips for each tab, in the order in which the chooser offers them. */

import { editorAuthorPage } from "../../../../../publisher.json";
import { openLink } from "../../../../page/header/links.ts";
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
      "Related tools stand together in the sidebar. For one certain control, Ctrl+K is quicker.",
      "#workspaceNavigation",
      "#workspaceMenuBtn",
    ),
    atToolbar(
      tab,
      "Layout tip",
      "Put what you use most to the top, and hide the rest. Each tab remembers its own arrangement.",
    ),
  );

/** The layouts have a name of their own for it. */
const difficulty = (title: string): TourStep =>
  step(
    title,
    "Friends can join your difficulty right away, without the climb. Nobody loses a rank already reached.",
    panel("boost-uvh"),
  );

export const pageTours: readonly PageTour[] = [
  {
    tab: "boosting",
    label: "Boosting",
    steps: [
      step(
        "Connection & scope",
        "See who is there, and choose whom your boosts reach. Everything else on this tab follows it.",
        panel("boost-target"),
      ),
      inLayout(
        step(
          "Home and task pages",
          "Start from Home whenever you are not sure: one card for each thing that you may want to do.",
          ".workspace-home-grid",
        ),
        step(
          "Essentials",
          "What most players come for, in one place: a whole character maxed, or a bag full of shinies.",
          panel("boost-essentials"),
        ),
      ),
      step(
        "Ground Loot",
        "No more running after drops: they come to you, from as far as you say.",
        panel("boost-ground-loot"),
      ),
      step(
        "Chests & Vendors",
        "Open the golden chest without a key, and let vendors show new goods right away.",
        panel("boost-farm"),
      ),
      inLayout(difficulty("Mayhem unlocks and UVH"), difficulty("UVH 1–7")),
      step(
        "Challenges",
        "Finish what you have no patience for, one challenge or a whole group. It counts for everyone in the lobby.",
        panel("boost-challenges"),
      ),
      step(
        "Rarity drop weights",
        "Legendaries from every enemy, or a hard life with common gear: it is your game.",
        panel("boost-rarity"),
      ),
      inLayout(
        step("Enemy Actions", "Too many enemies? One click, and it is quiet.", panel("boost-cheats")),
        step(
          "Combat, experience, and currency",
          "Get a character ready for play with friends in a minute: levels, money, skills.",
          panel("boost-cheats"),
        ),
      ),
      step(
        "Combat XP",
        "Every kill counts more, so that playing itself takes you to the top level.",
        panel("boost-combat-xp"),
      ),
      step(
        "Backpack / Bank Size",
        "Never leave a good weapon behind because your bag is full.",
        panel("boost-inventory"),
      ),
      step(
        "Serial Rewards",
        "Got an item as a code? Paste it here, and it comes as a reward in the game.",
        panel("boost-serial"),
      ),
      step(
        "Debug camera",
        "Leave your character behind and look around freely, for screenshots or for scouting.",
        panel("boost-debug"),
      ),
      step(
        "Late Join Character",
        "A friend has joined and stands there without a character? Try this first, before anybody has to leave.",
        panel("boost-late-join"),
      ),
      arranging("boosting"),
    ],
  },
  {
    tab: "serial-tools",
    label: "Serial Tools",
    steps: [
      step(
        "Convert & decode",
        "A friend has sent you an item as a code? Here you see what it is before you use it.",
        "#serialToolsInput",
      ),
      step(
        "Bookmarks",
        "What you save here stays: send it to any character, again and again, or share it with others.",
        panel("serial-bookmarks"),
      ),
      step(
        "Validate",
        "The game quietly drops items that it does not accept. This tells you before you send them.",
        "#validatorBasicInput",
      ),
      step(
        "Delivery & + QM",
        "Give one item to a friend, or a whole folder to everyone. Shortcuts for the game are below.",
        "#savedSendBtn",
      ),
      arranging("serial-tools"),
    ],
  },
  {
    tab: "inventory",
    label: "Inventory",
    steps: [
      step("Load a player's bags", "See what you and your friends carry, without asking.", "#invRefreshBtn"),
      step(
        "Browse & filter",
        "The best shield among two hundred items? Type a word, and it is there.",
        "#invSearch",
      ),
      step(
        "Item detail & give",
        "Choose an item, and you can give copies of it to any player. Yours stays where it is.",
        "#invDetail",
      ),
      step(
        "Send elsewhere",
        "From here, an item goes on into the editor, to be changed part by part, or into your rewards.",
        "#invOpenEditorBtn",
        "#invDetail",
      ),
      step(
        "Capacity note",
        "More items than slots? They still count, but new ones may get lost. Make the backpack larger first.",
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
        "Thousands of ready-made items, also without the game. Click one that you would like to have.",
        "#bl4Cards",
      ),
      step(
        "Select & inspect",
        "Not sure about a modded item? This tells whether the game accepts it.",
        "#bl4ValidateBtn",
        "#bl4OpenCode",
      ),
      step(
        "Delivery panel",
        "Now make it yours: with the game running, one click here, and it is in your backpack.",
        "#bl4SendButtonRow",
      ),
      step(
        "+ QM & submit",
        "Made something great? Share it, and others will find it in this catalog.",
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
        "Build the weapon that the game never drops for you, part by part. Your save is copied before it is changed.",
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
        "Feel like surprises? A pool is what a boss or a chest may drop, and you choose which.",
        "#itempoolSearch",
      ),
      step("Spawn near you", "It rains loot at your feet, or at those of a friend.", "#spawnItempoolBtn"),
      step(
        "+ QM pin",
        "Point at the button, and + QM appears: then it rains with one key in the game, too.",
        "#spawnItempoolBtn",
      ),
      step(
        "Focused workspace",
        "Too much at once can slow the game down. With a pause in between, it stays smooth.",
        "#itempoolDelay",
      ),
    ],
  },
  {
    tab: "dev-spawner",
    label: "Dev Spawner",
    steps: [
      step("Pick → spawn", "Meet any boss, whenever you like, without the way there.", "#devActorRows"),
      step(
        "Spawn settings",
        "An arena for one, or a crowd that fights each other while you watch.",
        "#devAggroMode",
      ),
      step("Status & favorites", "Bosses that you fight often wait here for one click.", "#devFavoriteStrip"),
      step(
        "Setup / Barrel / Advanced",
        "Write your name into the sky with barrels. What else is here helps when an actor does not appear.",
        "#devLogoText",
      ),
      inLayout(
        arranging("dev-spawner"),
        step(
          "Panels mode",
          "Take the page apart, and put its panels where you like them.",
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
        "Your own horde mode: easy at first, and at the end whatever you dare.",
        "#hoardWaveList",
        "#hoardAddWaveBtn",
      ),
      step(
        "Click to add enemies",
        "Mix whom you like, also those who never meet in the game.",
        "#hoardActorPicker",
      ),
      step(
        "Run the plan",
        "From here on you only fight: the next wave comes once the last enemy has fallen.",
        "#hoardRun",
      ),
      step(
        "Save favorites",
        "A good evening deserves another one: keep the whole plan, or its best wave.",
        "#hoardFavoriteSelect",
      ),
      step(
        "Clear & safety",
        "Too much for you or your computer? This ends it at once, and your loot stays.",
        "#hoardClearBtn",
      ),
    ],
  },
  {
    tab: "map-travel",
    label: "Map Travel",
    steps: [
      step(
        "Maps then stations",
        "Be anywhere in seconds: choose the map, then where on it.",
        "#travelMapSearch",
      ),
      step("Travel buttons", "The whole party comes along, so tell your friends first.", "#travelStationBtn"),
      step(
        "Fog buttons",
        "See the whole map, and where you have not been yet.",
        "[data-action=party_reveal_start]",
      ),
      step(
        "Favorites workflow",
        "The places of your daily round, one click each, under names of your own.",
        panel("travel-favorites"),
      ),
      step(
        "XYZ location bookmarks",
        "Found the perfect spot? Save where you stand, and return to the very step.",
        panel("travel-xyz"),
      ),
      step(
        "Quick Menu note",
        "A new map takes the menu with it. Press F7 again once you have arrived.",
        "#travelMapBtn",
      ),
    ],
  },
  {
    tab: "player-movement",
    label: "Player Movement",
    steps: [
      step(
        "Apply is what counts",
        "Try values without a care: the game changes when you apply them, and not before.",
        panel("move-presets"),
      ),
      step("Speed, jump, gravity", "Cross a map in half the time.", '[data-block="speed"]'),
      step("Infinite Jump", "Out of reach? Not any more: jump again in the air.", "#infiniteJumpToggleBtn"),
      step(
        "Wall, glide, world",
        "Slow down time itself, and see the fight as never before.",
        panel("move-world"),
      ),
      step(
        "Teleport party",
        "Somebody is stuck, or lost? Bring the party together again.",
        panel("move-teleport"),
      ),
      arranging("player-movement"),
    ],
  },
  {
    tab: "activity",
    label: "Activity Log",
    steps: [
      step(
        "Activity Log",
        "All that you asked of the game, and its answers. It helps whoever helps you.",
        panel("activity-log"),
      ),
      step("Bridge raw status", "The game's own words, for the people who mend things.", "#gameDetails"),
      step(
        "When to use it",
        "Something does not arrive? Ask the game here first: often it only has to load a character.",
        "#refreshActivityBtn",
      ),
    ],
  },
  {
    tab: "mobile-gateway",
    label: "Mobile Gateway",
    steps: [
      step("Pairing QR", "Boost from the couch: your phone can do what this window does.", ".phone-scan"),
      step(
        "Address & code",
        "Whoever has this code gets in. Show it to nobody whom you would not hand your controller.",
        "#mobileGatewayCode",
      ),
      step(
        "Install vs pair",
        "Two pictures, two steps: this one brings the app onto the phone, the other one connects it.",
        "#tab-mobile-gateway [data-mobile-app]",
      ),
    ],
  },
  {
    tab: "report",
    label: "Report",
    steps: [
      step("Fill the form", "Tell what happened, and it can be mended for everyone.", "#reportTitle"),
      step(
        "Diagnostics & preview",
        "You see every word before anybody else does. Private details are taken out.",
        "#reportPreview",
      ),
      step(
        "Share a report in Discord",
        "There you get answers, often from players who have had the same trouble.",
        "#reportDiscordBtn",
      ),
    ],
  },
  {
    tab: "updates",
    label: "Updates",
    steps: [
      {
        ...step(
          "Three update lanes",
          "The app, the game's mods and the lists of items: one look tells whether all is well.",
          "#updatesState",
        ),
        sdk: true,
      },
      step(
        "Desktop app update",
        "New items and mended faults come this way. What you have saved stays.",
        "#updateDownloadBtn",
      ),
      step(
        "SDK mod install",
        "The part that speaks to the game. Close Borderlands 4 first, then it takes a minute.",
        "#installSdkModBtn",
      ),
      step(
        "Cache vs saved settings",
        "Your items and settings in one file, in case this computer does not last.",
        "#savedDataBackupBtn",
      ),
    ],
  },
];
