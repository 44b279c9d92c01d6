/** What saved items are called until their player gives them other names. */

/** Nobody has chosen such a name. */
export const isPlaceholderName = (name: string): boolean =>
  /^((Saved|Backpack|Equipped) item \d+|Untitled Serial( \d+)?)$/.test(name);

/**
 * Gives each item a title of its own: its name, or one with a number where that is taken or nobody knows the name.
 * `taken` are the titles that others have.
 */
export function freeTitles(taken: Iterable<string>): (name?: string) => string {
  const used = new Set(taken);
  const numbers = new Map<string, number>();
  return (name) => {
    const numbered = (number: number) => (name ? `${name} (${number})` : `Saved item ${number}`);
    const key = name ?? "";
    let number = numbers.get(key) ?? (name ? 2 : 1);
    let title = name && !used.has(name) ? name : numbered(number);
    while (used.has(title)) title = numbered(++number);
    numbers.set(key, number);
    used.add(title);
    return title;
  };
}
