/**
 * What the task workspace puts elsewhere than the tabs do. The page's own elements move, so that they keep what
 * is bound to them; markup names those that may with `data-block`. What the page does not have yet is passed over.
 */

import { route, type WorkspaceRoute } from "./routes.ts";

/** What a place is given, at its end. A plain name is a block, or a whole panel. */
export type Piece =
  | string
  /** Buttons, side by side. */
  | { actions: readonly string[] }
  | { note: string }
  /** Whom the controls reach, where that is easily mistaken. */
  | { scopeNote: string }
  | { links: readonly WorkspaceRoute[] }
  | { fold: string; holds: readonly Piece[]; kind?: "gameplay-advanced" | "workspace-scope"; open?: true }
  /** A fold around a block, where that stands. */
  | { fold: string; around: string }
  /** A text that would not be true here; the block stays where it is. */
  | { block: string; says: string };

export interface Arrangement {
  /** Made anew where the tab has none of this name. */
  panel?: string;
  /** Where a new panel goes, or what is given the pieces where no panel is named. */
  tab?: string;
  title?: string;
  /** What stands before everything else. */
  lead?: readonly Piece[];
  pieces?: readonly Piece[];
}

/** The game's own commands for one player, beside the ones that follow the scope. */
const shortcuts = (...actions: string[]): Piece => ({
  fold: "Game shortcuts · one named player",
  kind: "gameplay-advanced",
  holds: [{ actions }],
});

export const arrangements: readonly Arrangement[] = [
  {
    panel: "boost-levels",
    title: "Levels & XP",
    pieces: [
      "experience",
      { actions: ["max_player_level", "max_spec_level"] },
      { fold: "Reset skill tree (host only)", holds: [{ actions: ["reset_skills"] }] },
      shortcuts("devperk_0"),
    ],
  },
  {
    panel: "boost-currency",
    title: "Currency",
    pieces: ["currency", { actions: ["max_currency", "max_eridium"] }, shortcuts("devperk_1", "devperk_2")],
  },
  {
    panel: "boost-unlocks",
    title: "Unlocks",
    pieces: [{ actions: ["max_sdu"] }, shortcuts("devperk_4")],
  },
  {
    panel: "boost-farm",
    lead: [
      { scopeNote: "Chests and Black Market spawns are host-only. Vendor refresh affects the session." },
    ],
  },
  {
    panel: "boost-rarity",
    lead: [
      { scopeNote: "Loot weights and drop-rate controls affect the session, not a selected recipient." },
    ],
  },
  {
    panel: "boost-combat-xp",
    lead: [{ scopeNote: "The Combat XP toggle does not use the selected-player target." }],
  },
  {
    panel: "boost-uvh",
    lead: [
      {
        scopeNote:
          "Mayhem rank targets one player and enables lobby access. UVH progression applies to live players in the lobby.",
      },
    ],
  },
  { panel: "combat-tuning", lead: ["combat-scope"] },
  { panel: "boost-result", title: "Last Action Result" },
  {
    panel: "boost-drops",
    title: "Backpack & Shiny Drops",
    pieces: [
      {
        note: "Drop My Backpack affects your own character. Shinies: Deliver uses Players & Targets above; Shinies: Drop creates ground loot.",
      },
      { actions: ["chaos_drop_backpack", "drop_all_shinies", "shinies-deliver"] },
      shortcuts("devperk_7"),
    ],
  },
  {
    panel: "boost-max-all",
    title: "Combined Character Boost",
    pieces: [
      {
        note: "Use individual level, currency and unlock controls for smaller changes. Max All uses the selected boost scope.",
      },
      { actions: ["max_all"] },
    ],
  },
  {
    panel: "boost-cheats",
    title: "Enemy Actions",
    pieces: [
      {
        note: "Kill All Enemies is separate from cleaning up spawned actors. For spawn cleanup or wave controls, open the tools below.",
      },
      {
        links: [route("Spawn & clean up actors", "dev-spawner"), route("Plan & run waves", "hoard-builder")],
      },
    ],
  },
  {
    panel: "boost-debug",
    pieces: [
      { actions: ["third-person"] },
      {
        note: "Third Person is client-local. Disable the standalone Third Person zip while using this toggle. Its hotkey is set in oak2’s Mods keybind UI.",
      },
    ],
  },
  {
    panel: "boost-challenges",
    lead: [{ scopeNote: "Challenge completion applies to live players in the lobby." }],
  },
  {
    panel: "boost-target",
    pieces: [
      {
        fold: "Player details, spawn location & kick",
        kind: "workspace-scope",
        holds: ["player-details"],
      },
    ],
  },
  {
    panel: "dev-target",
    pieces: [
      { fold: "Choose party target", kind: "workspace-scope", open: true, holds: ["party-target-choice"] },
    ],
  },
  {
    panel: "move-interaction",
    lead: [{ scopeNote: "Local interaction toggles; no recipient selection is used." }],
    tab: "player-movement",
    title: "Instant Interactions",
    pieces: [
      { actions: ["instant-drops", "instant-holds"] },
      {
        note: "Set Instant Drops and Instant Holds hotkeys in oak2’s Mods keybind UI. Use + QM to pin them to F7.",
      },
      "live-mods-status",
    ],
  },
  {
    panel: "move-target",
    tab: "player-movement",
    title: "Movement Target",
    pieces: ["movement-scope"],
  },
  {
    panel: "move-flight",
    tab: "player-movement",
    title: "Flight & Noclip",
    pieces: ["flight", "flight-note"],
  },
  { panel: "move-glide", pieces: ["dash", "glide-duration"] },
  {
    panel: "move-world",
    title: "World Time & Targeting",
    lead: [
      { scopeNote: "World time is a session setting. These controls do not use a named-player selector." },
    ],
  },
  {
    panel: "travel-reveal",
    tab: "map-travel",
    title: "Map Reveal & Fog",
    pieces: [
      {
        note: "Party Reveal uncovers guest maps. Host Clear Fog fills this machine’s tiles. Hide Fog changes only this client’s overlay.",
      },
      { actions: ["party_reveal_start", "party_reveal_abort"] },
      { actions: ["fog_of_war_clear", "fog_of_war_on", "fog_of_war_off", "fog_of_war_toggle"] },
    ],
  },
  {
    panel: "travel-main",
    pieces: [
      {
        block: "travel-hint",
        says: "Choose a map, then a station on that map. Travel favorites stay below; saved in-map positions and map reveal have their own pages.",
      },
    ],
  },
  {
    panel: "qm-slots",
    lead: [
      {
        note: "Choose one of five pages, select a slot, then edit its command. Each page has 21 slots.",
      },
    ],
  },
  {
    tab: "quick-menu",
    pieces: ["qm-slots", "qm-slot-editor", "qm-pin", "qm-modules"],
  },
  {
    tab: "mobile-gateway",
    pieces: [
      "mobile-notice",
      {
        block: "mobile-notice-text",
        says: "Install the phone app with Install QR, then use the pairing controls on this page to connect it.",
      },
    ],
  },
  { tab: "updates", pieces: ["update-notice"] },
  {
    panel: "inv-main",
    pieces: [
      {
        fold: "Related character tools",
        holds: [
          "open-experimental-tools",
          {
            links: [
              route("Backpack & bank capacity", "boosting", "capacity"),
              route("Drop my backpack / shinies", "boosting", "loot"),
            ],
          },
        ],
      },
    ],
  },
  {
    tab: "dev-spawner",
    pieces: [{ fold: "Browse categories", around: "actor-categories" }],
  },
];

/** Panels that take a row of their own. */
export const widePanels: ReadonlySet<string> = new Set([
  ...["boost-essentials", "afk-lobby", "boost-weapon-tests", "combat-skill-tests", "combat-tuning"],
  ...["serial-bookmarks", "serial-tools-main", "serial-validator", "boost-serial", "boost-challenges"],
  ...["boost-uvh", "travel-main", "travel-favorites", "travel-xyz", "move-presets"],
]);
