/** What the sidebar and Home list, and the panels that several pages share. */

import { tabs, type WorkspaceSection } from "../layout.ts";
import type { Icon } from "./icons.ts";

export interface WorkspaceRoute {
  tab: string;
  label: string;
  /** Left out where the tab has no sections, or the first one is meant. */
  section?: string;
}

export interface WorkspaceGroup {
  label: string;
  icon: Icon;
  routes: readonly WorkspaceRoute[];
}

export const route = (label: string, tab: string, section?: string): WorkspaceRoute => ({
  tab,
  label,
  ...(section && { section }),
});

export const groups: readonly WorkspaceGroup[] = [
  {
    label: "Party & AFK",
    icon: "party",
    routes: [
      route("Players & Targets", "boosting", "players"),
      route("AFK Lobby", "boosting", "afk"),
      route("Party & Chaos", "combat-vehicle", "chaos"),
    ],
  },
  {
    label: "Character & Progression",
    icon: "progress",
    routes: [
      route("Missions & Replay", "boosting", "missions"),
      route("Levels, XP & Skills", "boosting", "levels"),
      route("Currency & Vault Keys", "boosting", "currency"),
      route("Unlocks & Capacity", "boosting", "capacity"),
      route("Mayhem, UVH & Challenges", "boosting", "challenges"),
      route("Experimental Character Tools", "boosting", "experimental"),
    ],
  },
  {
    label: "Items & Loot",
    icon: "items",
    routes: [
      route("Inventory & Bank", "inventory"),
      route("Item Catalog", "bl4-codes"),
      route("Saved Items & Community", "serial-tools", "saved"),
      route("Give Items by Serial", "boosting", "rewards"),
      route("Tarv Editor", "tarv-editor"),
      route("Serial Converter", "serial-tools", "convert"),
      route("Item Validation", "serial-tools", "validate"),
      route("Ground Loot & Backpack Drops", "boosting", "loot"),
      route("Chests & Vendors", "boosting", "vendors"),
      route("Drop Rates & Rarity", "boosting", "rarity"),
      route("Random Loot Pools", "item-pool"),
    ],
  },
  {
    label: "Combat & Survival",
    icon: "combat",
    routes: [
      route("Weapons & Ammo", "boosting", "combat"),
      route("God Mode & Action Skills", "combat-vehicle", "combat"),
      route("Damage & Repair Kits", "combat-vehicle", "tuning"),
    ],
  },
  {
    label: "Movement & World",
    icon: "world",
    routes: [
      route("Movement & Flight", "player-movement", "movement"),
      route("Player Teleport", "player-movement", "teleport"),
      route("Map Travel & Favorites", "map-travel", "travel"),
      route("Saved Locations", "map-travel", "locations"),
      route("Map Reveal & Fog", "map-travel", "reveal"),
      route("Camera & Third Person", "boosting", "camera"),
      route("World & Interaction", "player-movement", "world"),
    ],
  },
  {
    label: "Spawning & Encounters",
    icon: "spawning",
    routes: [
      route("Spawn Enemies & Objects", "dev-spawner"),
      route("Hoard Builder", "hoard-builder"),
      route("Vehicles", "combat-vehicle", "vehicles"),
      route("Enemy Actions", "boosting", "enemies"),
    ],
  },
  {
    label: "App & Tools",
    icon: "tools",
    routes: [
      route("In-game F7 Menu", "quick-menu"),
      route("Mobile Pairing", "mobile-gateway"),
      route("Updates & Backups", "updates"),
      route("Activity & Connection", "activity"),
      route("Help & Report an Issue", "report"),
      route("Credits", "credits"),
    ],
  },
];

/** By tab. */
export const sections: Readonly<Record<string, readonly WorkspaceSection[]>> = Object.fromEntries(
  tabs.flatMap(({ id, sections }) => (sections ? [[id, sections]] : [])),
);

/** Panels that their tab's sections share, and where each is shown. */
const shared: Readonly<Record<string, (section: string) => boolean>> = {
  "boost-target": (section) => section === "players" || section === "all",
  "boost-result": (section) => section !== "overview" && section !== "afk",
  "move-target": (section) => section === "all",
};

export const isShared = (panel: string): boolean => Object.hasOwn(shared, panel);

export const isShownIn = ({ id, panels }: WorkspaceSection, panel: string): boolean =>
  shared[panel]?.(id) ?? (!panels || panels.includes(panel));

/**
 * Commands for players answer in one pane, which belongs to the first tab. It goes along to the pages of other tabs
 * that send some.
 */
export const ANSWERS = "boost-result";
const answeredPlaces: ReadonlySet<string> = new Set([
  "combat-vehicle:chaos",
  "combat-vehicle:combat",
  "combat-vehicle:all",
  "map-travel:reveal",
  "map-travel:all",
]);

export const needsAnswers = (tab: string, section: string): boolean =>
  answeredPlaces.has(`${tab}:${section}`);
