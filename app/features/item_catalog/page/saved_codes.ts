/** Catalog codes as saved items. */

import type { SerialBookmark } from "../../saved_items/shared/index.ts";
import type { CatalogItem } from "./known_items.ts";

/** All but what makes an item one of the player's list. */
export function savedFields(item: CatalogItem) {
  const { name, type, listing, tags, source, image_url } = item;
  const { serial, manufacturer, rarity, creator, classification, url, notes, decoded_identity } = item;
  const { image_serial_hash = "", brevane_validator, brevane_validator_detail } = item;
  return {
    name: name || "BL4 Code",
    group: type || listing || "BL4 Codes",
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

/** A code that is there already gets what the catalog says of it now; its name and folder are the player's. */
export function withCodes(list: List, codes: readonly SerialBookmark[]): List {
  const bookmarks = [...list.bookmarks];
  const places = new Map(bookmarks.map(({ serial }, at) => [serial, at]));
  for (const code of codes) {
    const at = places.get(code.serial) ?? bookmarks.length;
    const { id, name, group, created_at } = bookmarks[at] ?? code;
    const kept = { id, created_at, name: name || code.name, group: group || code.group };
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
