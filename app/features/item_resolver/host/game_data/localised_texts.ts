/**
 * Texts that the game shows are written "namespace, key, text". Its three readers take the text out in three ways,
 * and the names that they give depend on it.
 */

const textOf = (value: unknown): string =>
  value === null || value === undefined || typeof value === "object" ? "" : String(value);

/** For names and perks, which also lose the game's markup. Any long second field counts as a key. */
export function stripUiStatFormatText(value: unknown): string {
  const fields = textOf(value).split(",");
  const isKeyed = fields.length > 2 && (fields[1] ?? "").trim().length >= 16;
  return (isKeyed ? fields.slice(2).join(",") : fields.join(","))
    .replace(/\[[^\]]+\]/g, "")
    .replace(/\s+/g, " ")
    .trim();
}

/** For a gun's stat prefix: a key has 32 digits exactly, and the word stays as it is written. */
export const withoutNameKey = (value: unknown): string =>
  textOf(value).replace(/^[^,]*, *[0-9a-f]{32}, */i, "");

/** For the texts of gear: shorter keys count too, and the card draws the markup. */
export const localized = (value: unknown): string =>
  textOf(value).replace(/^[^,]*,\s*[0-9a-f]{16,32},\s*/i, "");
