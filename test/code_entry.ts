import type { CodeCatalogEntry } from "../app/features/item_catalog/shared/index.ts";

/** An item code of which nothing is known but what is given. */
export const codeEntry = (known: Partial<CodeCatalogEntry>): CodeCatalogEntry => ({
  ...{
    id: "",
    name: "",
    serial: "@Ugr$ZCm/&tH!t{KgK/Shxu>k",
    source: "",
    listing: "",
    category: "",
    type: "",
  },
  ...{ character_class: "", manufacturer: "", dlc: "", rarity: "", creator: "", classification: "" },
  ...{ brevane_validator: "", brevane_validator_detail: "", url: "", image_url: "", deserialized: "" },
  ...{ item_level: null, tags: [], notes: "", decoded_identity: {}, catalog_parameters: {} },
  ...{ sources: [], source_urls: {}, aliases: [], raw_id: "", source_file: "" },
  ...known,
});
