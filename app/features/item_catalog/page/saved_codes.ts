/** Catalog codes as saved items. */

import { isClassmodCatalogItem, meansClassMods } from "../../item_resolver/shared/index.ts";
import type { SerialBookmark } from "../../saved_items/shared/index.ts";
import { siteType } from "../shared/site_words.ts";
import type { CatalogItem } from "./known_items.ts";

/** All but what makes an item one of the player's list. */
export function savedFields(item: CatalogItem) {
  const { name, type, listing, tags, source, image_url } = item;
  const { serial, manufacturer, rarity, creator, classification, url, notes, decoded_identity } = item;
  const { image_serial_hash = "", brevane_validator, brevane_validator_detail } = item;
  // Some lists file a class mod under its class.
  const kind = isClassmodCatalogItem(item) ? "Classmod" : type;
  return {
    name: name || "BL4 Code",
    group: kind || listing || "BL4 Codes",
    serial,
    source,
    listing,
    type,
    manufacturer,
    rarity,
    creator,
    classification,
    url,
    notes,
    tags: tags.join(", "),
    image_url,
    image_source: image_url && source,
    image_serial_hash,
    brevane_validator,
    brevane_validator_detail,
    decoded_identity,
  };
}

interface List {
  readonly bookmarks: readonly SerialBookmark[];
  readonly folders: readonly string[];
}

/** Lists, cards and players have several names for a kind of item. */
const kindOf = (folder: string): string =>
  meansClassMods(folder) ? "classmod" : siteType(folder).toLowerCase();

/** The player may have a folder for this kind already. */
function folderFinder({ bookmarks, folders }: List): (group: string) => string {
  const names = new Set([...folders, ...bookmarks.map(({ group }) => group)]);
  const byKind = new Map([...names].reverse().map((name) => [kindOf(name), name]));
  return (group) => {
    const folder = names.has(group) ? group : (byKind.get(kindOf(group)) ?? group);
    names.add(folder);
    byKind.set(kindOf(folder), folder);
    return folder;
  };
}

/** A code that is there already gets what the catalog says of it now; its name and folder are the player's. */
export function withCodes(list: List, codes: readonly SerialBookmark[]): List {
  const bookmarks = [...list.bookmarks];
  const places = new Map(bookmarks.map(({ serial }, at) => [serial, at]));
  const folderFor = folderFinder(list);
  for (const code of codes) {
    const at = places.get(code.serial) ?? bookmarks.length;
    const { id, name, group, created_at } = bookmarks[at] ?? { ...code, group: "" };
    const folder = group || folderFor(code.group);
    const kept = { id, created_at, name: name || code.name, group: folder };
    bookmarks[at] = { ...bookmarks[at], ...code, ...kept };
    places.set(code.serial, at);
  }
  return { ...list, bookmarks };
}

/** Where the player finds the codes: those that he had may lie elsewhere by now. */
export function foldersOf(codes: readonly SerialBookmark[], bookmarks: readonly SerialBookmark[]): string[] {
  const serials = new Set(codes.map(({ serial }) => serial));
  return [...new Set(bookmarks.filter(({ serial }) => serials.has(serial)).map(({ group }) => group))];
}
