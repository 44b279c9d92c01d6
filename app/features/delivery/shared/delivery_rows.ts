/**
 * The items of a pasted text, as the game reads it: one a line, or several codes with blanks between them. An item
 * written out has blanks and bars of its own, so its line stays whole.
 */
export const serialDeliveryRows = (text: string): string[] =>
  text.split(/\r?\n/).flatMap((line) => {
    const row = line.trim();
    const words = row.split(/\s+/);
    const isList = !row.includes("|") && words.every((word) => /^`?@U/.test(word));
    return isList ? words : row || [];
  });
