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

/** Whoever asks in a sentence looks for what is left without these. */
const FILLERS = new Set(
  "a an and the my me i you your it is are of for to in on at with from how do does can get where want need please".split(
    " ",
  ),
);

/** From 100, its very name, down to 0, something else. */
export function appFinderScore(entry: Findable, query: string): number {
  const wanted = normalize(query);
  if (!wanted) return 0;
  const asked = wanted.split(" ").filter((word) => !FILLERS.has(word));
  const score = scoreAsName(entry, wanted);
  if (score || !asked.length) return score;
  return scoreAsName(entry, asked.join(" ")) || scoreOfWords(entry, asked);
}

function scoreAsName({ title: name, aliases }: Findable, wanted: string): number {
  const title = normalize(name);
  if (title === wanted) return 100;
  if (aliases.some((alias) => normalize(alias) === wanted)) return 90;
  if (title.startsWith(wanted)) return 80;
  if (title.includes(wanted)) return 60;
  return withoutSpaces(title).includes(withoutSpaces(wanted)) ? 50 : 0;
}

/** What a word found there is worth. */
const WORTH = { name: 1, alias: 0.8, place: 0.5 };

/** In any order, up to 40. When one of them fits nothing, the others may still lead there: up to 20. */
function scoreOfWords({ title, aliases, hint, tab }: Findable, words: readonly string[]): number {
  const places: [text: string, worth: number][] = [
    [normalize(title), WORTH.name],
    [normalize(aliases.join(" ")), WORTH.alias],
    [normalize(`${hint} ${tab}`), WORTH.place],
  ];
  const found = words.map((word) => Math.max(0, ...places.map(([text, worth]) => worth * fit(text, word))));
  const fitting = found.filter((worth) => worth > 0).length;
  if (fitting * 2 < words.length) return 0;
  const worth = found.reduce((sum, one) => sum + one, 0) / words.length;
  return fitting === words.length ? 20 + 20 * worth : 20 * worth;
}

/** One thing or several: "panels" are also found by "panel". */
const singular = (word: string): string => (word.length > 3 ? word.replace(/s$/, "") : word);

/** A word as it stands there counts more than one that only begins so; within a word, most are found by chance. */
function fit(text: string, word: string): number {
  const spaced = ` ${text} `;
  if (spaced.includes(` ${word} `)) return 1;
  return spaced.includes(` ${singular(word)}`) ? 0.8 : 0;
}
