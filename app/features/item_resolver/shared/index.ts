export type { CardRecord } from "./card_record.ts";
export {
  canonicalClassType,
  classmodSearchAliases,
  isClassmodCatalogItem,
  meansClassMods,
  wearerOf,
} from "./class_mods.ts";
export type { ItemKind, KindPart } from "./item_kinds.ts";
export { partTokensIn } from "./item_text.ts";
