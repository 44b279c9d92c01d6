export type { CodeCatalogEntry } from "./code_catalog.ts";
export { codeSitePaths } from "./code_site.ts";
export {
  manufacturerKeys,
  QEB_DLC_OPTIONS,
  QEB_SUBMIT_RARITIES,
  typesForManufacturer,
} from "./site_words.ts";
export { type KnownCard, type QebSubmitFields, submitFieldsFromCard } from "./submission_fields.ts";
