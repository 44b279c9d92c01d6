/** What the practice code site publishes: variations of the items that we made up. */

import { submitFieldsFromCard } from "../../app/features/item_catalog/shared/index.ts";
import { atLevel, codeOfText, textOfCode } from "../features/item_codes.ts";
import { knownItem } from "../features/known_items.ts";
import { inventedItems } from "./invented_items.ts";

/**
 * Each invented item is published once for each of these levels, which also end up in the id.
 */
const LEVELS = [50, 42, 30, 18, 7];
const CREATORS = ["Marrow", "Quill", "Aunt Pell"];
/** No game gives an item the same part so often. */
const MODDED_PARTS = " {2} {2} {2} {2}|";

/**
 * The fields `base85` and `deserialized` hold the same code in two forms.
 */
export interface SiteCode {
  id: string;
  name: string;
  targetListing: "Legit" | "Modded";
  category: string;
  type: string;
  rarity: string;
  creator: string;
  base85: string;
  deserialized: string;
  dlc: string;
  votes: number;
}

export const siteCodes = (): SiteCode[] =>
  inventedItems.flatMap(({ type: item, serial }, place) =>
    LEVELS.map((level, at): SiteCode => {
      // Every third place on the diagonal is modded: for the first item the levels 50 and 18, for
      // the second just 30.
      const isModded = (place + at) % 3 === 0;
      const written = textOfCode(atLevel(serial, level));
      // The closing bar makes way for the added parts, which bring their own. The card and both
      // forms of the code are then made from this text, so they agree.
      const text = isModded ? written.replace(/ *\|$/, MODDED_PARTS) : written;
      const { name, category, type, rarity, dlc } = submitFieldsFromCard(knownItem(text), text);
      return {
        id: `${item}-${level}`,
        name,
        targetListing: isModded ? "Modded" : "Legit",
        ...{ category, type, rarity, dlc },
        creator: CREATORS[(place + at) % CREATORS.length] ?? "",
        base85: codeOfText(text),
        deserialized: text,
        votes: (place * 7 + at * 11) % 40,
      };
    }),
  );
