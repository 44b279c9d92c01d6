/**
 * What the task workspace puts elsewhere than the tabs do. The page's own elements move, so that they keep what
 * is bound to them; markup names those that may with `data-block`. What the page does not have yet is passed over.
 * What merely looks or reads otherwise there says so in its markup.
 */

/** What a place is given, at its end. A plain name is a block, or a whole panel. */
export type Piece =
  | string
  /** Buttons, side by side. */
  | { actions: readonly string[] }
  | { note: string }
  /** A choice of players, by its name in `party/page/target_pickers.ts`. */
  | { picker: string; label: string }
  | {
      fold: string;
      about?: string;
      holds: readonly Piece[];
      kind?: "gameplay-advanced" | "workspace-scope";
      open?: true;
    }
  /** A fold around a block, where that stands. */
  | { fold: string; around: string };

export interface Arrangement {
  /** Made anew where the tab has none of this name. */
  panel?: string;
  /** Where a new panel goes, or what is given the pieces where no panel is named. */
  tab?: string;
  title?: string;
  /** Of a new panel, as `data-search-aliases`. */
  searchAliases?: string;
  /** Of a new panel: it takes a row of its own. */
  isWide?: true;
  pieces: readonly Piece[];
}

/** The game's own commands for one player, beside the ones that follow the scope. */
const shortcuts = (about: string, ...actions: string[]): Piece => ({
  fold: "Game shortcuts · one named player",
  about,
  kind: "gameplay-advanced",
  holds: [{ picker: "named-player", label: "Named player (remote targeting requires host)" }, { actions }],
});

export const arrangements: readonly Arrangement[] = [
  // Once for all boosts of a page.
  { panel: "boost-scope", title: "Apply to", pieces: [{ picker: "boosts", label: "Apply to" }] },
  { panel: "boost-max-all", title: "Combined Character Boost", isWide: true, pieces: ["summits"] },
  {
    panel: "boost-levels",
    title: "Levels & XP",
    searchAliases: "xp|experience",
    pieces: ["experience", shortcuts("Give Experience", "devperk_0")],
  },
  {
    panel: "boost-combat-xp",
    pieces: [
      {
        fold: "Reset skill tree (host only)",
        about: "Your own character",
        holds: [{ actions: ["reset_skills"] }],
      },
    ],
  },
  {
    panel: "boost-currency",
    title: "Currency",
    pieces: [
      { actions: ["max_currency", "max_eridium"] },
      "currency",
      shortcuts("Give 1 Million Cash, Give 100k Eridium", "devperk_1", "devperk_2"),
    ],
  },
  {
    panel: "boost-unlocks",
    title: "Unlocks",
    pieces: [{ actions: ["max_sdu"] }, shortcuts("All Customs + Hovers", "devperk_4")],
  },
  {
    panel: "boost-drops",
    title: "Backpack & Shiny Drops",
    pieces: [
      { picker: "boosts", label: "Shinies: Deliver to (backpack drops stay local)" },
      {
        note: "Drop My Backpack affects your own character. Shinies: Deliver uses Players & Targets above; Shinies: Drop creates ground loot.",
      },
      { actions: ["chaos_drop_backpack", "drop_all_shinies", "shinies-deliver"] },
      shortcuts("Spawn Legendary/Epic Loot", "devperk_7"),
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
      { picker: "party-actions", label: "Party action target" },
      {
        fold: "Choose party target",
        about: "Kick Player",
        kind: "workspace-scope",
        holds: ["party-target-choice"],
      },
    ],
  },
  {
    panel: "move-interaction",
    tab: "player-movement",
    title: "Instant Interactions",
    searchAliases: "instant drops|instant holds",
    pieces: [
      { note: "Local interaction toggles; no recipient selection is used." },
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
  // Most players come for the presets, and to fly.
  {
    panel: "move-tuning",
    tab: "player-movement",
    title: "Jump, Wall & Glide",
    isWide: true,
    pieces: [
      { fold: "Jump / Gravity", about: "Height of each jump, gravity", holds: ["jump-tuning"] },
      { fold: "Wall / Step", about: "Steps and slopes to walk up", holds: ["wall-tuning"] },
      {
        fold: "Glide / Dash / Vault",
        about: "Speeds in the air, dash, vault powers",
        holds: ["glide-tuning", "dash", "glide-duration"],
      },
    ],
  },
  {
    panel: "travel-reveal",
    tab: "map-travel",
    title: "Map Reveal & Fog",
    pieces: [
      { picker: "boosts", label: "Clear Fog applies to" },
      {
        note: "Party Reveal uncovers guest maps. Host Clear Fog fills this machine’s tiles. Hide Fog changes only this client’s overlay.",
      },
      { actions: ["party_reveal_start", "party_reveal_abort"] },
      { actions: ["fog_of_war_clear", "fog_of_war_on", "fog_of_war_off", "fog_of_war_toggle"] },
    ],
  },
  {
    panel: "qm-modules",
    pieces: [{ fold: "F7 Panel Modules", about: "Rarity sliders", holds: ["qm-module-controls"] }],
  },
  {
    tab: "quick-menu",
    pieces: ["qm-slots", "qm-slot-editor", "qm-pin", "qm-modules"],
  },
];
