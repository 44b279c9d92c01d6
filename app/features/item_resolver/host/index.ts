import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createItemResolver, type ItemResolver } from "./item_resolver.ts";
import { createSerialCards } from "./serial_cards.ts";

export type { ItemResolver } from "./item_resolver.ts";
export { iconUrl } from "./numbers/gear/icon_url.ts";

export function itemResolver({ appResources, pythonTools, built }: HostCore) {
  const resolver = createItemResolver(built("item_resolver.js"), appResources);
  const { handlers, ...cards } = createSerialCards(pythonTools, resolver.resolveCards);
  return { ...resolver, ...cards, handlers: [handlers] } satisfies HostFeature & ItemResolver & typeof cards;
}
