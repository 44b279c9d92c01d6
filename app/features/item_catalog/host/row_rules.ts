/** What the rows of every list are read for, and what the code site sends as well. */

import { knownManufacturer } from "../shared/site_words.ts";
import { type FieldReader, normalizeTitle, textValue } from "./loose_fields.ts";

/** Every character that may stand in a code, and some that may not: it only decides whether a row is taken. */
export const validSerial = (value: unknown): boolean => /^@U[!-~]+$/.test(textValue(value));

/** "Classmod" is a kind of item, which lists file under the makers. */
export function knownMaker(value: unknown): string {
  const maker = knownManufacturer(textValue(value));
  return maker === "Classmod" ? "" : maker;
}

export const isClassmod = (value: unknown): boolean => knownManufacturer(textValue(value)) === "Classmod";

/** `guess` is for a row that names none. One that nobody knows stays as it is written. */
export function recoverManufacturer(read: FieldReader, guess = ""): string {
  const stated = normalizeTitle(read("manufacturer", "maker"), guess);
  return knownMaker(stated) || (isClassmod(stated) ? "" : stated) || knownMaker(read("category"));
}

const PARAMETERS: Readonly<Record<string, readonly string[]>> = {
  dlc: ["dlc", "content"],
  vazarided: ["vazarided"],
  lootlemon: ["lootlemon"],
  trusted_partner: ["trustedPartner", "trusted_partner"],
  discord_url: ["discordUrl", "discord_url"],
  website_url: ["websiteUrl", "website_url"],
  image_thumbnail: ["imageThumb", "image_thumb"],
  text_path: ["txtPath", "text_path"],
  votes: ["votes"],
};

/** What the code site's own pages show and sort by. */
export const catalogParameters = (read: FieldReader): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(PARAMETERS)
      .map(([name, names]) => [name, read(...names)] as const)
      .filter(([, value]) => value !== ""),
  );

const within = (level: number, highest: number) => (level >= 1 && level <= highest ? level : null);

/** Four numbers begin an item's text; the last of them is its level. */
const LEVEL = /^\s*-?\d+\s*,\s*-?\d+\s*,\s*-?\d+\s*,\s*(\d+)\b/;

export const normalizeItemLevel = (read: FieldReader, deserialized: string): number | null =>
  within(Number.parseInt(textValue(read("item_level", "itemLevel", "level", "lvl")), 10), 999) ??
  within(Number(LEVEL.exec(deserialized)?.[1]), 9999);

/** `page` is where a relative address begins. */
export function normalizeWebUrl(value: unknown, page: string): string {
  const text = textValue(value);
  // Pictures have percent signs in their names.
  const address = text.replace(/%(?![\da-f]{2})/gi, "%25");
  return text && URL.canParse(address, page) ? new URL(address, page).href : text;
}
