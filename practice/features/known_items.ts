import { resolve } from "node:path";
import { type CardResolver, loadResolver } from "../../app/features/item_resolver/host/resolver.ts";

let resolver: CardResolver | undefined;

/** What the application knows of an item, given as its text. */
export function knownItem(text: string) {
  // The game's real data is large, and most games are played without a foreign item.
  resolver ??= loadResolver({ sourceRoot: resolve("app/resources") });
  return resolver.resolveFromHuman(text);
}
