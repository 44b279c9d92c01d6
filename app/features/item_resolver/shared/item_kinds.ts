/** What items are made of, for whoever builds one. */

import type { ItemTypeInfo } from "./item_types.ts";

export interface ItemKind extends ItemTypeInfo {
  /** The first number of an item's text. */
  id: number;
  category: string;
}

export interface KindPart {
  /** As an item's text names it, such as "{3}", or "{506:1}" for one of another table. */
  token: string;
  /** What it is on the item, such as "Barrel". */
  group: string;
  name: string;
  /** What it writes on the item's card. */
  text: string;
}

/** All kinds, or the parts of one. */
export interface ItemData {
  kinds: ItemKind[];
  parts: KindPart[];
}
