/** How an English text of the page is said in another language. */

import { fill, findKey, findTemplate, type Locale, ZorvLanguageCatalog } from "./catalog.ts";

export const holdsItemCode = (text: string): boolean => /@U[A-Za-z0-9$!%&/)]{6}/.test(text);

/**
 * A status line joins several texts: "Players: 3 | Waiting: 0". The catalog keeps those after the first with their "|",
 * which tells them from the players, who may be called like a button: "1 | Close".
 */
export function partsOf(text: string): string[] {
  const parts: string[] = [];
  for (const piece of text.split(/ (?=\| )/)) {
    if (parts.length === 0 || findKey(piece)) parts.push(piece);
    else parts.push(`${parts.pop()} ${piece}`);
  }
  return parts;
}

/** Takes a text of one line, and gives it back when there is no translation. */
export function translated(text: string, language: Locale): string {
  if (language === "en" || holdsItemCode(text)) return text;
  return partsOf(text)
    .map((part) => translatedPart(part, language))
    .join(" ");
}

/** Where players are named, these are the page's own words. Anything else is a name, even if a button has it too. */
const WHOM: readonly string[] = ["Me", "me", "all players", "other players"];

function translatedPart(text: string, language: Exclude<Locale, "en">): string {
  const lookup = (key: string): string => ZorvLanguageCatalog[key]?.[language] || key;
  if (Object.hasOwn(ZorvLanguageCatalog, text)) return lookup(text);

  const template = findTemplate(text);
  if (!template) return text;
  const parts = template.filled.map(({ words, isText }) => {
    const text = isText ? translatedPart(words, language) : words;
    if (text !== words) return text;
    // It may be a list.
    const items = words.split(/([,;] )/).map((item) => (isText || WHOM.includes(item) ? lookup(item) : item));
    return items.join("");
  });
  return fill(lookup(template.key), parts);
}
