import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createCardResolver } from "./card_resolver.ts";
import { createSerialCards } from "./serial_cards.ts";

export { iconUrl } from "./numbers/gear/icon_url.ts";

export function itemResolver({ appResources, pythonTools, built }: HostCore) {
  const resolve = createCardResolver(built("item_resolver.js"), appResources);
  const { handlers, ...cards } = createSerialCards(pythonTools, resolve);
  return { ...cards, handlers: [handlers] } satisfies HostFeature & typeof cards;
}

/** For a program that works items out by itself. The host has a thread for it, and should not load all of this. */
export const resolverParts = () => import("./resolver_parts.ts");
