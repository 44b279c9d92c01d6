export { itemKinds, partsOfKind } from "./names/item_kinds.ts";
export { loadResolver } from "./resolver.ts";
