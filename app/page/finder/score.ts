/** How well what the user typed fits a place of the page. */

export interface Findable {
  title: string;
  /** Where it is. */
  hint: string;
  tab: string;
  /** Other names for it. */
  aliases: readonly string[];
}

const normalize = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}%]+/gu, " ")
    .trim();

const withoutSpaces = (text: string): string => text.replaceAll(" ", "");

/** From 100, its very name, down to 0, something else. */
export function appFinderScore({ title: name, hint, tab, aliases }: Findable, query: string): number {
  const wanted = normalize(query);
  const title = normalize(name);
  if (!wanted) return 0;
  if (title === wanted) return 100;
  if (aliases.some((alias) => normalize(alias) === wanted)) return 90;
  if (title.startsWith(wanted)) return 80;
  if (title.includes(wanted)) return 60;
  if (withoutSpaces(title).includes(withoutSpaces(wanted))) return 50;
  const text = normalize([name, hint, tab, ...aliases].join(" "));
  return wanted.split(" ").every((word) => text.includes(word)) ? 20 : 0;
}
