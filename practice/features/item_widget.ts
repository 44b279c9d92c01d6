/** The cards that the game builds, as its mod exports them. */

import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import type { CardStatEntry, NativeCardModel } from "../../app/features/item_cards/shared/card_model.ts";
import type { NativeCardWidget } from "../../app/features/item_cards/shared/card_pictures.ts";
import { toNativeCardModel } from "../../app/features/item_cards/shared/native_card_model.ts";
import { readHeader, textOfCode } from "./item_codes.ts";
import { itemOf } from "./items.ts";
import { knownItem, partsOfType } from "./known_items.ts";

/** An item of the application's own data whose numbers serve for all of its type. */
const LIKENESSES: Readonly<Record<string, number>> = {
  Pistol: 3,
  Shotgun: 5,
  "Assault Rifle": 9,
  SMG: 13,
  Sniper: 15,
  "Heavy Weapon": 24,
  Shield: 501,
  Ordnance: 502,
  Repkit: 503,
  Enhancement: 504,
  Trinket: 504,
  "Class Mod": 505,
};

/** The parts that make a gun what its rarity is, and one that gives it an element. */
const RARITY_PARTS: Readonly<Record<string, string>> = {
  Common: "{3:1}",
  Uncommon: "{5:1}",
  Rare: "{9:1}",
  Epic: "{15:1}",
  Legendary: "{13:1}",
  Pearlescent: "{24:1}",
};
const ELEMENT_PART = "{13:5}";

/** The practice game's own items, which the application doesn't know. */
function ownModel(item: InventoryEntry): NativeCardModel {
  const { item_type = "", rarity = "", level, damage_type = "Kinetic", character_class } = item;
  const type = LIKENESSES[item_type] ?? 0;
  const element = damage_type === "Kinetic" ? "" : ELEMENT_PART;
  const parts = item.category === "Guns" ? `${RARITY_PARTS[rarity]} {2} {3} ${element}` : partsOfType(type);
  const like = knownItem(`${type}, 0, 1, ${level}|| ${parts}|`);
  const named = toNativeCardModel({ display_name: `${rarity} ${item_type}`, ...item });
  const { name, rarityident, manufacturer, showelement1, damagetype1 } = named;
  return {
    ...toNativeCardModel(like),
    name,
    rarityident,
    manufacturer,
    showelement1,
    damagetype1,
    whiteheader: [character_class, item_type].filter(Boolean).join(" "),
    secondary_stat_entries: named.secondary_stat_entries,
    secondaryactive: named.secondaryactive,
    redtext: "",
  };
}

/** Where the game's name for a field is not simply that of the card's template. */
const GAME_NAMES: Readonly<Record<string, string>> = {
  name: "Name",
  level: "Level",
  rarityident: "RarityIdent",
  itemtype: "ItemType",
  itembasetype: "ItemBaseType",
  whiteheader: "WhiteHeader",
  redtext: "RedText",
  price: "Price",
  showlevel: "ShowLevel",
  showprice: "ShowPrice",
  firmwarevisible: "FirmwareVisible",
  showglyphs: "ShowGlyphs",
};

/** The game names its pictures by where they lie in its own files. */
const pictureReference = (address: string): string =>
  address.replace(/^coui:\/\/(.*\/)(.+)\.png$/, "Texture2D'/Game/$1$2.$2'");

type StatRow = Partial<CardStatEntry> & { name?: string };

const widgetRow = ({ ident, image = "", value, comparison, loc_text, name, priority }: StatRow = {}) => ({
  label: loc_text ?? name ?? "",
  value: value ?? "",
  description: "",
  image: pictureReference(image),
  comparison: comparison ?? "",
  ident: ident ?? "",
  ...(priority !== undefined && { priority }),
});

/** Nothing for what is no item's code. */
export function widgetOf(serial: string): NativeCardWidget | undefined {
  if (!readHeader(serial)) return undefined;
  const known = knownItem(textOfCode(serial));
  const own = itemOf(serial);
  const { rarity, manufacturer = "" } = known.meta_ok ? known : own;
  const { headline, thumbnailicon, ...model } = known.meta_ok ? toNativeCardModel(known) : ownModel(own);
  const fields = Object.entries(model).map(([key, value]) => [
    GAME_NAMES[key] ?? key,
    Array.isArray(value) ? value.map((row) => widgetRow(row as StatRow)) : value,
  ]);
  return {
    ...Object.fromEntries(fields),
    ThumbnailIcon: pictureReference(thumbnailicon),
    Visible: true,
    RarityLoc: rarity,
    ManufacturerName: manufacturer,
    headline: widgetRow(headline),
    firmware: widgetRow(),
    legendarystat: widgetRow(),
    debug_stat_entries: [],
  };
}
