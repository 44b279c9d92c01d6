/** Reads what the code site answers: codes in any form, from a tidy list to a page for people. */

import { foreignJson } from "../../../host/services/foreign_json.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { UNNAMED_THERE } from "./code_entry.ts";
import {
  type FieldReader,
  fieldReader,
  normalizeTitle,
  type Row,
  sortedUnique,
  textValue,
} from "./loose_fields.ts";
import {
  catalogParameters,
  isClassmod,
  normalizeItemLevel,
  normalizeWebUrl,
  recoverManufacturer,
  validSerial,
} from "./row_rules.ts";
import { normalizeListing, normalizeRarity, normalizeType } from "./word_tables.ts";

/** A row as it is kept until the next refresh. */
type QebCatalogRow = Row & { serial: string };

const LISTINGS = ["targetListing", "listing", "destination", "bucket", "folder", "legitOrModded", "list"];
const PICTURES = [
  "image",
  "image_url",
  "imageUrl",
  "thumbnail",
  "screenshot",
  "screenshot_url",
  "photo",
  "picture",
];
const VERDICTS = ["brevane_validator", "validator", "validation", "brevaneResult", "result"];
const TAGS = ["tags", "tag", "labels", "categories", "meta", "notes"];

/** At least so long is a code that stands in a text. */
const QEB_SERIAL_RE = /@U[0-9A-Za-z!#$%&()*+\-;<=>?@^_`{/}~]{12,}/g;

/** Forms show with it how a code looks. */
const EXAMPLE = /^@Ugx+$/;

const SIGNS: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">" };

/** In a page, its tags and what it writes for some signs would be taken for more of the code beside them. */
const textOfPage = (page: string): string =>
  page.replace(/[<>]/g, " ").replace(/&(#?\w+);/g, (_mark, name) => SIGNS[name] ?? " ");

const isPage = (text: string): boolean => /^\s*<(!doctype|html)\b/i.test(text);

/** In what is left of a list, a backslash stands before signs that belong to the code, or writes them as numbers. */
const textOfList = (list: string): string =>
  list.replace(/\\(?:u00([\da-f]{2})|(.))/gi, (_mark, number, sign) =>
    number ? String.fromCharCode(Number.parseInt(number, 16)) : sign === "/" ? sign : " ",
  );

/** Many times what all players have published. Each takes far more memory than its text. */
const MOST_CODES = 100_000;

/** By their codes. */
class Rows extends Map<string, QebCatalogRow> {
  add(row: QebCatalogRow): void {
    if (this.has(row.serial)) return;
    if (this.size === MOST_CODES) throw new Error(`The site has sent more than ${MOST_CODES} codes.`);
    this.set(row.serial, row);
  }
}

/** Each code once; nothing when the text is no list at all. `page` is the site's page, where relative addresses begin. */
export function codesInList(text: string, page: string): QebCatalogRow[] | undefined {
  const list = foreignJson(text);
  if (list === undefined) return undefined;
  const rows = new Rows();
  walkQebJson(list, "", page, rows);
  return [...rows.values()];
}

/** Whatever looks like a code in a text for people, which says nothing else of it. */
export function codesInText(text: string, page: string): QebCatalogRow[] {
  const rows = new Rows();
  const plain = isPage(text) ? textOfPage(text) : textOfList(text);
  for (const [serial] of plain.matchAll(QEB_SERIAL_RE)) {
    if (!EXAMPLE.test(serial)) rows.add(bareRow(serial, page));
  }
  return [...rows.values()];
}

/** Codes may lie anywhere in it. What a record says of its listing holds for all below it. */
function walkQebJson(value: unknown, listing: string, page: string, rows: Rows): void {
  if (Array.isArray(value)) for (const item of value) walkQebJson(item, listing, page, rows);
  if (!isRecord(value)) return;
  const read = fieldReader(value);
  const own = normalizeListing(read(...LISTINGS), listing || "QEB");
  const row = normalizeQebRow(read, own, page);
  if (row) rows.add(row);
  for (const member of Object.values(value)) walkQebJson(member, own, page, rows);
}

const bareRow = (serial: string, page: string): QebCatalogRow => ({
  name: UNNAMED_THERE,
  serial,
  listing: "QEB",
  category: "BL4 Codes",
  source: "QEB",
  url: page,
  tags: ["qeb"],
});

function normalizeQebRow(read: FieldReader, listing: string, page: string): QebCatalogRow | undefined {
  const serial = textValue(read("base85", "serial", "code", "value"));
  if (!validSerial(serial)) return undefined;

  const tags = collectQebTags(read);
  const guess = classifyQebTags(tags);
  const type = normalizeType(read("type", "itemType") || guess.type);
  const manufacturer = recoverManufacturer(read, guess.manufacturer);
  const category = textValue(read("category"));
  const deserialized = textValue(read("deserialized", "human", "decoded", "decodedSerial", "human_serial"));
  const catalog_parameters = catalogParameters(read);
  return {
    name: normalizeTitle(read("name", "displayName", "title", "itemName"), UNNAMED_THERE),
    serial,
    listing,
    category: manufacturer || (isClassmod(category) && "Classmod") || category || type || "BL4 Codes",
    type,
    character_class: textValue(read("character_class")),
    rarity: normalizeRarity(read("rarity") || guess.rarity),
    manufacturer,
    creator: normalizeTitle(read("creator", "author", "creatorName", "owner")),
    source: "QEB",
    url: normalizeWebUrl(read("websiteUrl", "url", "link", "pageUrl"), page) || page,
    image_url: normalizeWebUrl(read(...PICTURES), page),
    deserialized,
    dlc: catalog_parameters.dlc ?? "",
    item_level: normalizeItemLevel(read, deserialized),
    brevane_validator: normalizeTitle(read(...VERDICTS)),
    brevane_validator_detail: normalizeTitle(read("brevane_validator_detail", "validatorDetail", "detail")),
    tags: sortedUnique([...tags, "qeb"]),
    catalog_parameters,
  };
}

/** Notes count as well: players write there what an item is. */
const collectQebTags = (read: FieldReader): string[] =>
  TAGS.flatMap((name) => {
    const value = read(name);
    return isRecord(value) ? Object.values(value) : value;
  })
    .map(textValue)
    .filter(Boolean);

const TYPES: Readonly<Record<string, string>> = {
  "class mod": "Class Mods",
  classmod: "Class Mods",
  weapon: "Weapons",
  shield: "Shield",
  grenade: "Ordnance",
  repkit: "Repkit",
  enhancement: "Enhancement",
  firmware: "Firmware",
};
const RARITIES = ["Pearlescent", "Legendary", "Epic", "Rare", "Uncommon", "Common"];
/** There is an "order" in every "borderlands", and a "cov" in every "recovery". */
const WHOLE_WORDS = ["COV", "Order"];
const MAKERS = [
  "C4SH",
  "Atlas",
  "COV",
  "Daedalus",
  "Hyperion",
  "Jakobs",
  "Maliwan",
  "Order",
  "Ripper",
  "Tediore",
  "Torgue",
  "Vladof",
].map((name) => ({ name, word: new RegExp(WHOLE_WORDS.includes(name) ? `\\b${name}\\b` : name, "i") }));

/** What the tags say of the item, for a row that doesn't say it itself. */
function classifyQebTags(tags: readonly string[]) {
  const text = tags.join(" ").toLowerCase();
  const [, type = ""] = Object.entries(TYPES).find(([word]) => text.includes(word)) ?? [];
  return {
    type,
    rarity: RARITIES.find((rarity) => text.includes(rarity.toLowerCase())) ?? "",
    manufacturer: MAKERS.find(({ word }) => word.test(text))?.name ?? "",
  };
}
