/** One row of any list, as an entry of the catalog. */

import { createHash } from "node:crypto";
import { recordOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import {
  compactKey,
  fieldReader,
  firstSet,
  normalizeTitle,
  type Row,
  sortedUnique,
  textValue,
  toArray,
} from "./loose_fields.ts";
import {
  catalogParameters,
  isClassmod,
  knownMaker,
  normalizeItemLevel,
  normalizeWebUrl,
  recoverManufacturer,
  validSerial,
} from "./row_rules.ts";
import {
  normalizeBrevane,
  normalizeClassification,
  normalizeListing,
  normalizeRarity,
  normalizeType,
} from "./word_tables.ts";

/** What is said for all rows of one list. */
export interface CodeList {
  /** Begins the ids of its entries, and is a tag of each. */
  key: string;
  source: string;
  /** Where its rows lie; a list that ships goes by the name that it has there. */
  file: string;
}

const UNNAMED = "Unnamed Code";
/** So the code site's codes are called that it gives no name. */
export const UNNAMED_THERE = "QEB Serial";
/** What stands for a name where there is none. */
export const NO_NAMES: readonly string[] = [UNNAMED, UNNAMED_THERE];

const IMAGES = ["image_url", "imageUrl", "image", "thumbnail", "screenshot"];
const MORE_IMAGES = ["screenshot_url", "photo", "picture", "img"];

/** `page` is the code site's page, where relative addresses begin. A row without a code gives nothing. */
export function normalizeCodeEntry(raw: unknown, list: CodeList, page: string): CodeCatalogEntry | undefined {
  if (!isRecord(raw)) return undefined;
  const { serial, fromManufacturer } = serialOf(raw);
  if (!validSerial(serial)) return undefined;

  const read = fieldReader(raw);
  const name = firstSet(raw, "name", "title", "label");
  const source = normalizeTitle(raw.source, list.source);
  const tags = sortedUnique([
    ...toArray(raw.tags),
    ...toArray(raw.extra_tags),
    list.key,
    raw.creator,
    raw.source,
    raw.listing,
  ]);
  const type = normalizeType(
    firstSet(raw, "type", "item_type", "gear_type", "decoded_type") ||
      (knownMaker(raw.category) ? "" : raw.category),
  );
  const manufacturer = fromManufacturer ? "" : recoverManufacturer(read);
  const deserialized = textValue(
    firstSet(raw, "deserialized", "human", "decoded", "decoded_serial", "human_serial"),
  );
  const url = textValue(firstSet(raw, "url", "lootlemon_url", "link"));
  const parameters = recordOf(raw.catalog_parameters);
  // Some lists name several.
  const packs = read("dlc", "content") || firstSet(parameters, "dlc", "content");
  const dlc = textValue(packs);
  return {
    id: stableId(list.key, raw, serial),
    name: normalizeTitle(name, UNNAMED),
    serial,
    source,
    listing: normalizeListing(firstSet(raw, "listing", "listing_name", "source"), source),
    category:
      manufacturer ||
      (isClassmod(raw.category) && "Classmod") ||
      normalizeType(firstSet(raw, "category", "item_category", "group") || type),
    type,
    character_class: textValue(raw.character_class),
    manufacturer,
    dlc,
    rarity: normalizeRarity(firstSet(raw, "rarity", "quality")),
    creator: normalizeTitle(firstSet(raw, "creator", "author")),
    classification: normalizeClassification(
      firstSet(raw, "classification", "validation", "brevane_classification"),
      tags,
    ),
    brevane_validator: normalizeBrevane(
      firstSet(raw, "brevane_validator", "brevane_result", "brevane", "validation_result"),
    ),
    brevane_validator_detail: textValue(
      firstSet(raw, "brevane_validator_detail", "brevane_detail", "validation_detail"),
    ),
    url,
    image_url: normalizeWebUrl(firstSet(raw, ...IMAGES, ...MORE_IMAGES), page),
    deserialized,
    item_level: normalizeItemLevel(read, deserialized),
    tags,
    notes: textValue(firstSet(raw, "notes", "description", "comment")),
    decoded_identity: recordOf(raw.decoded_identity),
    catalog_parameters: { ...catalogParameters(read), ...parameters, ...(dlc && { dlc: packs }) },
    sources: [source],
    source_urls: url ? { [source]: url } : {},
    aliases: sortedUnique([name]),
    raw_id: rawId(raw),
    source_file: list.file,
  };
}

export const serialOf = (row: Row) =>
  preferLongerBase85Serial(
    firstSet(row, "serial", "code", "base85"),
    firstSet(row, "manufacturer", "mfr", "manu"),
  );

/** Some lists have a code cut short, and the whole of it in the column of the maker. */
function preferLongerBase85Serial(serial: unknown, manufacturer: unknown) {
  const code = textValue(serial);
  const other = textValue(manufacturer);
  const isWhole = validSerial(other) && (!validSerial(code) || (other !== code && other.startsWith(code)));
  return { serial: isWhole ? other : code, fromManufacturer: isWhole };
}

const rawId = (raw: Row) => textValue(firstSet(raw, "id", "uuid", "key"));

const digest = (text: string) => createHash("sha1").update(text).digest("hex").slice(0, 16);

/** For a row that has no id of its own, or shares it with another code. */
export const idOfCode = (prefix: string, serial: string): string =>
  `${prefix}:${digest(`${prefix}|${serial}`)}`;

/** The same at every load. */
function stableId(prefix: string, raw: Row, serial: string): string {
  const id = rawId(raw);
  return id ? `${prefix}:${compactKey(id) || digest(id)}` : idOfCode(prefix, serial);
}
