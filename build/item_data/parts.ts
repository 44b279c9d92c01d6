/** A part does something for its item's name, its numbers or the texts of its card. */

import { attribute, type Row, to } from "./notation.ts";
import { RARITIES, type Rarity } from "./rarities.ts";

export interface Part {
  key: string;
  /** What an item with this part is called. */
  title?: string;
  rarity?: Rarity;
  /** What the game's own table says of it. */
  row: Row;
}

/** The part that makes an item common, or rare. That of the two highest ranks belongs to one item. */
export const composition = (rarity: Rarity, owner = ""): Part => ({
  key: RARITIES[rarity].part + (RARITIES[rarity].isNamed ? `_${owner.toLowerCase()}` : ""),
  rarity,
  row: {
    rarity: to("rarity", rarity),
    monetaryvaluemodifier: attribute(`price_factor_${rarity}`),
  },
});

const naming = (aspect: Row): Row => ({ structtype: "InventoryNamingAspect", ...aspect });

export const titleId = (title: string): string => `np_${title.toLowerCase().replaceAll(" ", "_")}`;

export const titlePart = (key: string, title: string, aspects: Row[] = []): Part => ({
  key,
  title,
  row: { aspects: [naming({ titlepartlist: [to("inv_name_part", titleId(title))] }), ...aspects] },
});

/** For gear, whose names also come from tables with a row for a part. */
export const nameRow = (datatablerowname: string, ...aspects: Row[]): Row => ({
  aspects: [naming({ datatablerowname }), ...aspects],
});

export const cardTexts = (...names: string[]): Row => ({
  structtype: "UIStatAspect",
  uistatstoinclude: names.map((name) => to("ui_stat", name)),
});
