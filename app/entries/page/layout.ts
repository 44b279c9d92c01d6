/**
 * The tabs and their panels, in their order, and the pages that the task workspace makes of them: all that says where a
 * panel stands. A panel's content is the fragment of the feature that brings it: for the panel "boost-target", that is
 * `app/features/<feature>/page/boost_target.html`. Until there is one, the panel is not shown, and neither is a tab
 * without any.
 */

import type {
  PageLayout,
  PanelLayout,
  SidebarGroup,
  TabLayout,
  WorkspaceSection,
} from "../../page/page_layout.ts";

const panel = (id: string, title: string, span: PanelLayout["span"], grows = false): PanelLayout => ({
  id,
  title,
  span,
  grows,
});
const growing = (id: string, title: string, span: PanelLayout["span"]) => panel(id, title, span, true);
const classic = (shown: PanelLayout): PanelLayout => ({ ...shown, only: "classic" });
const workspace = (id: string, title: string): PanelLayout => ({
  ...panel(id, title, 12),
  only: "workspace",
});

const section = (id: string, label: string, ...panels: string[]): WorkspaceSection => ({ id, label, panels });
const named = (page: string, shown: WorkspaceSection): WorkspaceSection => ({ ...shown, page });
const everything: WorkspaceSection = { id: "all", label: "All Controls" };

/** Whom boosts reach, chosen once for all of a page. */
const scope = "boost-scope";

const tabs: readonly TabLayout[] = [
  {
    id: "boosting",
    label: "Boosting",
    kind: "dock",
    searchAliases: "boost",
    panels: [
      panel("afk-lobby", "AFK Boost Lobby", 12),
      panel("boost-essentials", "Essentials", 8),
      panel("boost-target", "Players & Targets", 4),
      panel("boost-ground-loot", "Ground Loot", 6),
      panel("boost-farm", "Chests & Vendors", 6),
      panel("boost-missions", "Missions & Replay", 12),
      panel("boost-challenges", "Challenges", 12),
      panel("boost-uvh", "Mayhem & UVH", 8),
      panel("boost-combat-xp", "Combat XP", 4),
      panel("boost-debug", "Debug Camera", 8),
      panel("boost-weapon-tests", "Weapons & Ammo", 6),
      panel("boost-cheats", "Combat & Character Actions", 12),
      panel("boost-late-join", "Experimental Character Tools", 12),
      panel("boost-rarity", "Rarity Drop Weights", 6),
      panel("boost-serial", "Give Items by Serial", 6),
      panel("boost-inventory", "Backpack & Bank Capacity", 4),
      classic(growing("boost-result", "Result", 12)),
      workspace("boost-scope", "Apply to"),
      workspace("boost-max-all", "Combined Character Boost"),
      workspace("boost-levels", "Levels & XP"),
      workspace("boost-currency", "Currency"),
      workspace("boost-drops", "Backpack & Shiny Drops"),
    ],
    sections: [
      section("overview", "Home", "boost-essentials"),
      section("players", "Players & Targets", "boost-target"),
      section("afk", "AFK Lobby", "afk-lobby"),
      section("levels", "Levels, XP & Skills", scope, "boost-max-all", "boost-levels", "boost-combat-xp"),
      named("Currency & Vault Keys", section("currency", "Currency", scope, "boost-currency")),
      section("capacity", "Unlocks & Capacity", scope, "boost-inventory"),
      section("missions", "Missions & Replay", "boost-missions"),
      section("challenges", "Mayhem, UVH & Challenges", "boost-challenges", "boost-uvh"),
      named("Give Items by Serial", section("rewards", "Give Items", "boost-serial")),
      section("loot", "Ground Loot & Backpack Drops", "boost-ground-loot", "boost-drops"),
      section("vendors", "Chests & Vendors", "boost-farm"),
      named("Drop Rates & Rarity", section("rarity", "Rarity", "boost-rarity")),
      named("Camera & Third Person", section("camera", "Camera", "boost-debug")),
      section("combat", "Weapons & Ammo", "boost-weapon-tests"),
      section("enemies", "Enemy Actions", "boost-cheats"),
      named("Experimental Character Tools", section("experimental", "Experimental", "boost-late-join")),
      everything,
    ],
  },
  {
    id: "quick-menu",
    label: "★ Quick Menu",
    page: "In-game F7 Menu",
    kind: "dock",
    searchAliases: "qm|f7|quick menu editor|slots|hotkeys|keybinds",
    panels: [
      panel("qm-modules", "F7 Panel Modules", 6),
      panel("qm-pin", "Pin / Repeat From ZORV", 6),
      growing("qm-slots", "Quick Menu Slots", 8),
      panel("qm-slot-editor", "Selected Slot", 4),
    ],
    order: ["qm-slots", "qm-slot-editor", "qm-pin", "qm-modules"],
  },
  {
    id: "serial-tools",
    label: "Serial Tools",
    kind: "dock",
    searchAliases: "serial tools|decode|validator|community",
    panels: [
      growing("serial-tools-main", "Serial Tools", 12),
      growing("serial-bookmarks", "Saved Items", 12),
      growing("serial-validator", "Validator", 12),
    ],
    sections: [
      named("Saved Items & Community", section("saved", "Saved Items", "serial-bookmarks")),
      section("convert", "Serial Converter", "serial-tools-main"),
      named("Item Validation", section("validate", "Validate Items", "serial-validator")),
      everything,
    ],
  },
  {
    id: "inventory",
    label: "Inventory",
    page: "Inventory & Bank",
    kind: "plain",
    searchAliases: "backpack|bag|equipped|serials",
    panels: [growing("inv-main", "Inventory", 12)],
  },
  {
    id: "bl4-codes",
    label: "BL4 Codes",
    page: "Item Catalog",
    kind: "plain",
    searchAliases: [
      "codes|lootlemon|legit|catalog|item|items|gear|gun|guns|get a good gun|legendary gun|give myself a gun|pistol|shotgun|smg|assault rifle|sniper|sniper rifle",
      "shield|shields|class mod|class mods|enhancement|enhancements|ordnance|repkits|modded weapons|god rolls",
    ].join("|"),
    panels: [growing("bl4-main", "Item Catalog", 12)],
  },
  {
    id: "tarv-editor",
    label: "Tarv Editor",
    kind: "plain",
    searchAliases:
      "tarv editor|parts|qeb|save|saves|savegame|save editor|edit a save|restore a save|save backup|item editor|build an item|make a weapon|create a weapon|build a gun",
    panels: [growing("tarv-editor-main", "Tarv Editor", 12)],
  },
  {
    id: "item-pool",
    label: "Item Pool Spawning",
    page: "Random Loot Pools",
    kind: "plain",
    searchAliases: "item pool|itempool|pools",
    panels: [growing("item-pool-main", "Item Pool Spawning", 12)],
  },
  {
    id: "dev-spawner",
    label: "Dev Spawner",
    page: "Spawn Enemies & Objects",
    kind: "shell",
    searchAliases:
      "spawn|qln|barrel logo|actors|enemy|enemies|boss|bosses|boss farm|respawn boss|fight a boss|raid boss|monster|monsters|mob|mobs|npc",
    // The same controls twice: in a set arrangement, and in panels of their own.
    panels: [
      growing("actor-browser", "Spawn Enemies & Objects", 12),
      classic(panel("dev-spawn", "Standard Spawning", 4)),
      classic(panel("dev-setup", "Setup / Inspect", 4)),
      classic(panel("dev-barrel", "Barrel Logo", 4)),
      classic(growing("dev-browser", "Actor Search", 12)),
      classic(growing("dev-boss", "Boss Characters", 6)),
      classic(growing("dev-favorites", "My Favorites", 6)),
      classic(growing("dev-actors", "Characters", 8)),
      classic(growing("dev-details", "Actor Details", 4)),
      classic(growing("dev-result", "Dev Spawner Result", 12)),
    ],
  },
  {
    id: "hoard-builder",
    label: "Hoard Builder",
    kind: "plain",
    searchAliases: "hoard|horde|horde mode|waves|enemy waves|raid",
    panels: [growing("hoard-builder-main", "Hoard Builder", 12)],
  },
  {
    id: "map-travel",
    label: "Map Travel",
    kind: "dock",
    searchAliases: "travel|maps|stations",
    panels: [
      growing("travel-main", "Map Travel", 12),
      growing("travel-favorites", "Travel Favorites", 12),
      growing("travel-xyz", "Saved Locations", 12),
      workspace("travel-reveal", "Map Reveal & Fog"),
    ],
    sections: [
      section("travel", "Map Travel & Favorites", "travel-main", "travel-favorites"),
      section("locations", "Saved Locations", "travel-xyz"),
      section("reveal", "Map Reveal & Fog", "travel-reveal"),
      everything,
    ],
  },
  {
    id: "player-movement",
    label: "Player Movement",
    kind: "dock",
    searchAliases: "movement",
    panels: [
      panel("move-presets", "Presets / Save / Apply", 12),
      classic(panel("move-speed", "Speed", 4)),
      classic(panel("move-jump", "Jump / Gravity", 4)),
      classic(panel("move-infjump", "Infinite Jump", 4)),
      classic(panel("move-wall", "Wall / Step", 4)),
      classic(panel("move-glide", "Glide / Dash / Vault", 4)),
      panel("move-world", "World / Utility", 4),
      panel("move-teleport", "Teleport Selected Player", 12),
      workspace("move-interaction", "Instant Interactions"),
      workspace("move-target", "Movement Target"),
    ],
    sections: [
      section("movement", "Movement & Flight", "move-target", "move-presets"),
      section("world", "World & Interaction", "move-world", "move-interaction"),
      section("teleport", "Player Teleport", "move-teleport"),
      everything,
    ],
  },
  {
    id: "combat-vehicle",
    label: "Dev Tools",
    kind: "dock",
    hidden: true,
    panels: [
      growing("dev-target", "Target Player", 6),
      growing("streamer-chaos", "Streamer Chaos", 6),
      panel("combat-skill-tests", "Survival & Action Skills", 6),
      growing("combat-tuning", "Damage & Repair Kits", 6),
      growing("vehicle-tuning", "Vehicles", 6),
    ],
    sections: [
      section("chaos", "Party & Chaos", "dev-target", "streamer-chaos"),
      section("combat", "God Mode & Action Skills", "combat-skill-tests"),
      section("tuning", "Damage & Repair Kits", "combat-tuning"),
      section("vehicles", "Vehicles", "vehicle-tuning"),
      everything,
    ],
  },
  {
    id: "activity",
    label: "Activity Log",
    page: "Activity & Connection",
    kind: "plain",
    searchAliases: "activity log|history|log|logs|not connected|offline|game not found|bridge offline",
    panels: [growing("activity-log", "Activity", 12)],
  },
  {
    id: "mobile-gateway",
    label: "Mobile Gateway",
    page: "Mobile Pairing",
    kind: "shell",
    searchAliases: "phone|apk|qr pair|mobile|android",
    panels: [
      panel("mobile-pairing", "Mobile Gateway · same Wi‑Fi", 6),
      panel("remote-afk", "Remote AFK · away from home", 6),
    ],
  },
  {
    id: "report",
    label: "Report to Dev",
    page: "Help & Report an Issue",
    kind: "plain",
    searchAliases: "report|feedback|bug|problem",
    panels: [growing("report-main", "Report an Issue to the Developer", 12)],
  },
  {
    id: "updates",
    label: "Updates",
    page: "Updates & Backups",
    kind: "plain",
    searchAliases: "update|download|version",
    panels: [growing("updates-main", "Updates & Backups", 12)],
  },
  {
    id: "credits",
    label: "Credits",
    kind: "plain",
    searchAliases: "credits|contributors|licenses|community",
    panels: [panel("credits-main", "Credits", 12)],
  },
];

/** Home has a button of its own. */
const sidebar: readonly SidebarGroup[] = [
  {
    label: "Party & AFK",
    icon: "party",
    pages: ["boosting:players", "boosting:afk", "combat-vehicle:chaos"],
  },
  {
    label: "Character & Progression",
    icon: "progress",
    pages: [
      "boosting:missions",
      "boosting:levels",
      "boosting:currency",
      "boosting:capacity",
      "boosting:challenges",
      "boosting:experimental",
    ],
  },
  {
    label: "Items & Loot",
    icon: "items",
    pages: [
      "inventory",
      "bl4-codes",
      "serial-tools:saved",
      "boosting:rewards",
      "tarv-editor",
      "serial-tools:convert",
      "serial-tools:validate",
      "boosting:loot",
      "boosting:vendors",
      "boosting:rarity",
      "item-pool",
    ],
  },
  {
    label: "Combat & Survival",
    icon: "combat",
    pages: ["boosting:combat", "combat-vehicle:combat", "combat-vehicle:tuning"],
  },
  {
    label: "Movement & World",
    icon: "world",
    pages: [
      "player-movement:movement",
      "player-movement:teleport",
      "map-travel:travel",
      "map-travel:locations",
      "map-travel:reveal",
      "boosting:camera",
      "player-movement:world",
    ],
  },
  {
    label: "Spawning & Encounters",
    icon: "spawning",
    pages: ["dev-spawner", "hoard-builder", "combat-vehicle:vehicles", "boosting:enemies"],
  },
  {
    label: "App & Tools",
    icon: "tools",
    pages: ["quick-menu", "mobile-gateway", "updates", "activity", "report", "credits"],
  },
];

/** Panels that go with the tools of a page, and are none themselves: whom these reach. */
const shared = [scope, "boost-target", "move-target"];

export const layout: PageLayout = { tabs, sidebar, shared };
