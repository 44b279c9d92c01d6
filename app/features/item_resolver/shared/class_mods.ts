/** Class mods, which lists file under their class, under its character or as class mods. */

interface ClassRow {
  name: string;
  character: string;
  /** What players search for. */
  words: string;
}

const CLASSES: readonly ClassRow[] = [
  { name: "Paladin", character: "Amon", words: "amon paladin" },
  { name: "Gravitar", character: "Harlowe", words: "harlowe gravitar" },
  { name: "Siren", character: "Vex", words: "vex siren" },
  { name: "Exo Soldier", character: "Rafa", words: "rafa exo soldier" },
  { name: "C4SH", character: "C4$H", words: "cash c4sh robo dealer" },
  { name: "Loveless", character: "Loveless", words: "loveless hacker corpo hacker" },
];

const CLASS_OF = new Map(
  CLASSES.flatMap((row) => [row.name, row.character].map((name) => [name.toLowerCase(), row] as const)),
);

/** The class that is called so, or whose character is; empty for anything else. */
export const canonicalClassType = (name: string): string => CLASS_OF.get(name.toLowerCase())?.name ?? "";

export const meansClassMods = (name: string): boolean => /^class ?mods?$/i.test(name);

interface SortedItem {
  category: string;
  type: string;
  character_class: string;
}

/** The class that can wear it; empty for what is no class mod, and where its list doesn't say. */
export const wearerOf = ({ type, character_class }: Omit<SortedItem, "category">): string =>
  canonicalClassType(type) || canonicalClassType(character_class);

export const isClassmodCatalogItem = (item: SortedItem): boolean =>
  [item.category, item.type].some(meansClassMods) || wearerOf(item) !== "";

/** What a search for class mods may say. */
export function classmodSearchAliases(item: SortedItem): string {
  if (!isClassmodCatalogItem(item)) return "";
  const { words = "" } = CLASS_OF.get(wearerOf(item).toLowerCase()) ?? {};
  return `class mod class mods classmod classmods ${words}`;
}
