/**
 * The tabs and their panels, in their order. A panel's content is the fragment of the feature that brings it
 * (`app/features/<feature>/page/boost_target.html` for the panel "boost-target"); until there is one, the panel
 * is not shown, and neither is a tab without any.
 */

export interface PanelLayout {
  id: string;
  title: string;
  /** Its width, in twelfths of the tab. */
  span: 4 | 6 | 8 | 12;
  /** Its content grows: lists, results, editors. */
  grows: boolean;
}

export interface TabLayout {
  id: string;
  label: string;
  /** "dock": the player may arrange its panels; "shell": it brings a frame of its own; "plain": as it is written. */
  kind: "dock" | "shell" | "plain";
  /** Its button waits for the player to ask for it. */
  hidden?: true;
  panels: PanelLayout[];
}

const panel = (id: string, title: string, span: PanelLayout["span"], grows = false): PanelLayout => ({
  id,
  title,
  span,
  grows,
});
const growing = (id: string, title: string, span: PanelLayout["span"]) => panel(id, title, span, true);

export const tabs: readonly TabLayout[] = [
  {
    id: "boosting",
    label: "Boosting",
    kind: "dock",
    panels: [
      panel("afk-lobby", "AFK Lobby", 12),
      panel("boost-essentials", "Essentials", 8),
      panel("boost-target", "Players & Targets", 4),
      panel("boost-ground-loot", "Ground Loot", 6),
      panel("boost-farm", "Chests & Vendors", 6),
      panel("boost-missions", "Missions & Replay", 12),
      panel("boost-uvh", "Mayhem & UVH", 8),
      panel("boost-combat-xp", "Combat XP", 4),
      panel("boost-debug", "Debug Camera", 8),
      panel("boost-challenges", "Challenges", 12),
      panel("boost-weapon-tests", "Weapons & Ammo", 6),
      panel("boost-cheats", "Combat & Character Actions", 12),
      panel("boost-late-join", "Experimental Character Tools", 12),
      panel("boost-rarity", "Rarity Drop Weights", 6),
      panel("boost-serial", "Give Items by Serial", 6),
      panel("boost-inventory", "Backpack & Bank Capacity", 4),
      growing("boost-result", "Result", 12),
    ],
  },
  {
    id: "quick-menu",
    label: "★ Quick Menu",
    kind: "dock",
    panels: [
      panel("qm-modules", "F7 Panel Modules", 6),
      panel("qm-pin", "Pin / Repeat From ZORV", 6),
      growing("qm-slots", "Quick Menu Slots", 8),
      panel("qm-slot-editor", "Selected Slot", 4),
    ],
  },
  {
    id: "serial-tools",
    label: "Serial Tools",
    kind: "dock",
    panels: [
      growing("serial-tools-main", "Serial Tools", 12),
      growing("serial-bookmarks", "Saved Items", 12),
      growing("serial-validator", "Validator", 12),
    ],
  },
  { id: "inventory", label: "Inventory", kind: "plain", panels: [growing("inv-main", "Inventory", 12)] },
  { id: "bl4-codes", label: "BL4 Codes", kind: "plain", panels: [] },
  { id: "tarv-editor", label: "Tarv Editor", kind: "plain", panels: [] },
  { id: "item-pool", label: "Item Pool Spawning", kind: "plain", panels: [] },
  { id: "dev-spawner", label: "Dev Spawner", kind: "shell", panels: [] },
  { id: "hoard-builder", label: "Hoard Builder", kind: "plain", panels: [] },
  {
    id: "map-travel",
    label: "Map Travel",
    kind: "dock",
    panels: [
      growing("travel-main", "Map Travel", 12),
      growing("travel-favorites", "Travel Favorites", 12),
      growing("travel-xyz", "Saved Locations", 12),
    ],
  },
  {
    id: "player-movement",
    label: "Player Movement",
    kind: "dock",
    panels: [
      panel("move-presets", "Presets / Save / Apply", 12),
      panel("move-speed", "Speed", 4),
      panel("move-jump", "Jump / Gravity", 4),
      panel("move-infjump", "Infinite Jump", 4),
      panel("move-wall", "Wall / Step", 4),
      panel("move-glide", "Glide / Dash / Vault", 4),
      panel("move-world", "World / Utility", 4),
      panel("move-teleport", "Teleport Selected Player", 12),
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
  },
  {
    id: "activity",
    label: "Activity Log",
    kind: "plain",
    panels: [
      growing("activity-log", "Activity", 12),
      growing("activity-bridge", "Game Connection Details", 12),
    ],
  },
  { id: "mobile-gateway", label: "Mobile Gateway", kind: "shell", panels: [] },
  { id: "report", label: "Report to Dev", kind: "plain", panels: [] },
  { id: "updates", label: "Updates", kind: "plain", panels: [] },
  { id: "credits", label: "Credits", kind: "plain", panels: [panel("credits-main", "Credits", 12)] },
];
