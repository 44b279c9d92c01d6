import { ITEMS } from "../../build/item_data/items.ts";
import { codeOfText } from "../features/item_codes.ts";

/** One of each item that the application's own data knows, with all of its parts. */
export const inventedItems = ITEMS.filter(({ root }) => root).map(({ id, label, parts }) => ({
  type: id,
  name: parts.find(({ title }) => title)?.title ?? label,
  serial: codeOfText(`${id}, 0, 1, 50| 2, 7|| ${parts.map((_, place) => `{${place + 1}}`).join(" ")}|`),
}));
