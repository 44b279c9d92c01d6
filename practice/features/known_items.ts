import { resolve } from "node:path";
import { type CardResolver, loadResolver } from "../../app/features/item_resolver/host/resolver.ts";

let resolver: CardResolver | undefined;

/** The game's real data is large, and most games are played without a foreign item. */
function itemData(): CardResolver {
  resolver ??= loadResolver({ sourceRoot: resolve("app/resources") });
  return resolver;
}

/** What the application knows of an item, given as its text. */
export const knownItem = (text: string) => itemData().resolveFromHuman(text);

/** All parts that are known for this type, as an item's text names them. */
export const partsOfType = (type: number): string =>
  Array.from(itemData().ctx.typeIdIndex.get(type)?.table.keys() ?? [], (part) => `{${part}}`).join(" ");
