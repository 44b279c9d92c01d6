/** The actors that the spawner knows. All are invented. */

import type {
  ActorCatalog,
  ActorMetadata,
  SpawnMetadata,
} from "../../app/features/dev_spawner/shared/index.ts";

/** By the stem of their keys. */
const SPECIES = {
  Brambleback: "Brambleback",
  Cinderfox: "Cinderfox",
  Kettlejaw: "Kettlejaw",
  Mudlark: "Mudlark",
  Quillhound: "Quillhound",
  Saltmite: "Saltmite",
  Glasswing: "Glasswing",
  RustcoatRaider: "Rustcoat Raider",
  RustcoatMarksman: "Rustcoat Marksman",
  RustcoatMedic: "Rustcoat Medic",
  LanternWarden: "Lantern Warden",
  LanternCantor: "Lantern Cantor",
  TinkerDrone: "Tinker Drone",
  TinkerWalker: "Tinker Walker",
};

/** What goes before the name; without one, it is the plain kind. */
const VARIANTS = ["", "Young", "Elder", "Frost", "Ember", "Ironclad"];

/** None of these fights, or not by itself. */
const BYSTANDERS = {
  Char_NPC_Ferrywoman: "Ferrywoman Odile",
  Char_NPC_Clockmaker: "Clockmaker Bram",
  Char_RustcoatTurret_Bolt: "Rustcoat Bolt Turret",
  Char_Companion_Moth: "Companion Moth",
  TESTChar_Straw: "Straw Dummy",
};

const BOSSES: Record<string, ActorMetadata & { name: string; example: string }> = {
  Char_HollowMarshal: {
    name: "The Hollow Marshal",
    example: "Hollow Marshal",
    is_boss: true,
    is_true_boss: true,
    balance_row: "Boss_HollowMarshal",
    dedicated_drop: { weapon: "Thornwick", shield: "Hedgehold" },
    itempool_lists: ["ItemPoolList_HollowMarshal"],
  },
  Char_BriarQueen: {
    name: "Briar Queen",
    example: "The queen in the hedge",
    is_boss: true,
    balance_row: "Boss_BriarQueen",
    dedicated_drop: { weapon: "Larkwhistle" },
  },
  Char_OldKettlejaw_Matriarch: {
    name: "Old Mother Kettlejaw",
    example: "Old Mother Kettlejaw",
    is_boss: true,
    parent_actor: "Char_Kettlejaw",
  },
  // Whoever made the Example List did not know what it is.
  Char_Wick: { name: "Wick, the Last Lantern", example: "???", is_boss: true, is_true_boss: true },
};

const OBJECTS: Record<string, SpawnMetadata> = {
  IO_OakLostLootMachine: { label: "Lost Loot Machine", browser_category: "Machines" },
  IO_AmmoCrate: { label: "Ammo Crate", browser_category: "Crates" },
  IO_MedicCrate: { label: "Medic Crate", browser_category: "Crates" },
  IO_PicnicChest: { label: "Picnic Chest", browser_category: "Chests" },
  IO_MossyChest: { label: "Mossy Chest", browser_category: "Chests" },
  IO_SunkenChest: { label: "Sunken Chest", browser_category: "Chests" },
  IO_Barrel_Plain: { label: "Barrel", browser_category: "Barrels" },
  IO_Barrel_Ember: { label: "Ember Barrel", browser_category: "Barrels" },
  IO_Barrel_Frost: { label: "Frost Barrel", browser_category: "Barrels" },
  IO_TeaMachine: { label: "Tea Vending Machine", browser_category: "Machines" },
  IO_GadgetMachine: { label: "Gadget Vending Machine", browser_category: "Machines" },
  IO_BankTerminal: { label: "Bank", browser_category: "Machines" },
  IO_SignalBell: { label: "Signal Bell", browser_category: "Switches" },
  IO_MillSwitch: { label: "Mill Switch", browser_category: "Switches" },
  BP_Interactive_Lantern: { label: "Street Lantern" },
  ActorDef_Airstrike: {},
  ActorDef_JamPickup: {},
};

interface Kind {
  key: string;
  name: string;
}

function kindsIn(region: string): Kind[] {
  const place = region && `_${region}`;
  return Object.entries(SPECIES).flatMap(([stem, name]) =>
    VARIANTS.map((variant) => ({
      key: `Char_${stem}${variant && `_${variant}`}${place}`,
      name: [variant, name, region && `of ${region}`].filter(Boolean).join(" "),
    })),
  );
}

const namesOf = (kinds: readonly Kind[]) => Object.fromEntries(kinds.map(({ key, name }) => [key, name]));

/** Every region has kinds of its own; the first one has no name. */
export function actorCatalog(regions: readonly string[] = [""]): ActorCatalog {
  const kinds = regions.flatMap(kindsIn);
  const bosses = Object.entries(BOSSES);
  const characters = [...Object.keys(BOSSES), ...Object.keys(BYSTANDERS), ...kinds.map(({ key }) => key)];
  const objects = Object.keys(OBJECTS).filter((key) => !key.startsWith("ActorDef_"));
  const all = [...characters, ...Object.keys(OBJECTS)];
  return {
    source: "Invented for the practice game",
    actor_count: all.length,
    categories: {
      All: all,
      Characters: characters,
      "Interactive Objects": objects,
      Effects: ["ActorDef_Airstrike"],
    },
    display_names: {
      ...Object.fromEntries(bosses.map(([key, { name }]) => [key, name])),
      ...BYSTANDERS,
      ...namesOf(kinds),
      ...Object.fromEntries(
        Object.entries(OBJECTS).flatMap(([key, { label }]) => (label ? [[key, label]] : [])),
      ),
    },
    favorites: {
      ...Object.fromEntries(bosses.map(([key, { example }]) => [key, example])),
      Char_Brambleback: "Brambleback, a good first fight",
      IO_OakLostLootMachine: "Lost Loot",
    },
    actor_metadata: {
      ...Object.fromEntries(
        bosses.map(([key, { name, example: _, ...about }]) => [
          key,
          { reference_display_name: name, ...about },
        ]),
      ),
      Char_Quillhound: { reference_display_name: "Quill Hound", ai_category: "Beast" },
    },
    spawn_metadata: Object.fromEntries(
      Object.entries(OBJECTS)
        .filter(([, { label }]) => label)
        .map(([key, about]) => [key, { ...about, command: `spawn_io ${key}` }]),
    ),
  };
}

const PLACES = ["Marsh", "Hills", "Docks", "Orchard", "Quarry", "Foundry", "Gardens", "Ridge"];

/** As many as the game itself has. */
export const fullActorCatalog = (): ActorCatalog =>
  actorCatalog(["", ...PLACES.flatMap((place) => Array.from({ length: 10 }, (_, at) => `${place}${at}`))]);
