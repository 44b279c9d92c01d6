/** Lists write the same word in many ways. */

/** Letters and digits alone: "Exo Soldier" and "exo-soldier" are one word. */
export const compact = (text: string): string => text.toLowerCase().replace(/[^a-z\d]+/g, "");

/** Each text once, in its first spelling; empty ones are left out. */
export function unique(texts: Iterable<string>): string[] {
  const found = new Map<string, string>();
  for (const text of texts) {
    const key = text.toLowerCase();
    if (text && !found.has(key)) found.set(key, text);
  }
  return [...found.values()];
}
