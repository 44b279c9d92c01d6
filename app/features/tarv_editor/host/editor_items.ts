import type { PythonTools } from "../../../host/python/python_tools.ts";
import type { ItemResolver } from "../../item_resolver/host/index.ts";
import type { CardRecord } from "../../item_resolver/shared/index.ts";
import type { EditorItem } from "../shared/editor_api.ts";

/** The program of `editor_items.py`. */
const READ = `import json, sys
from own_tools.editor_items import read_items
print(json.dumps(read_items(**json.load(sys.stdin))))`;
const READ_MS = 60_000;

/** In characters. A save may hold any number of items, and others wait for Python as well. */
const MOST_AT_ONCE = 200_000;

type ReadItem = Pick<EditorItem, "code" | "text" | "level" | "problem">;
type ItemFacts = Pick<EditorItem, "name" | "rarity" | "type">;

const NOTHING_KNOWN: ItemFacts = { name: "", rarity: "", type: "" };

const factsOf = ({
  display_name,
  rarity,
  manufacturer,
  character_class,
  item_type,
}: CardRecord): ItemFacts => ({
  name: display_name,
  rarity,
  type: [manufacturer || character_class, item_type].filter(Boolean).join(" "),
});

export function createEditorItems(
  { runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">,
  { resolveCards }: Pick<ItemResolver, "resolveCards">,
) {
  /** By the items' texts: the same ones come again after each save. */
  const known = new Map<string, ItemFacts>();

  async function read(items: string | readonly string[], level?: number): Promise<ReadItem[]> {
    const reply = await runExternalPythonJson<{ ok: true; items: ReadItem[] }>(
      READ,
      JSON.stringify({ items, level }),
      READ_MS,
    );
    if (!reply.ok) throw new Error(reply.message);
    return reply.items;
  }

  async function readAndName(items: string | readonly string[], level?: number): Promise<EditorItem[]> {
    const found = await read(items, level);
    const texts = found.map(({ text }) => text).filter((text) => text && !known.has(text));
    const { cards } = texts.length ? await resolveCards(texts) : { cards: [] };
    for (const [place, card] of cards.entries()) known.set(texts[place] ?? "", factsOf(card));
    return found.map((item) => ({ ...item, ...(known.get(item.text) ?? NOTHING_KNOWN) }));
  }

  return {
    /** Fails when no item can be read here. */
    ready: () => read([]),

    /** One that can't be read has its reason. With a level, they get that one. */
    async describe(items: string | readonly string[], level?: number): Promise<EditorItem[]> {
      if (typeof items === "string") return readAndName(items, level);
      const described: EditorItem[] = [];
      for (const portion of portionsOf(items)) described.push(...(await readAndName(portion, level)));
      return described;
    },

    /** Fails with what is wrong with the first one that is no item. */
    async check(codes: readonly string[]): Promise<void> {
      for (const portion of portionsOf(codes)) {
        const problem = (await read(portion)).find(({ problem }) => problem)?.problem;
        if (problem) throw new Error(problem);
      }
    },
  };
}

function portionsOf(items: readonly string[]): string[][] {
  const portions: string[][] = [];
  let room = 0;
  for (const item of items) {
    room -= item.length;
    if (room < 0 || !portions.length) {
      portions.push([]);
      room = MOST_AT_ONCE - item.length;
    }
    portions.at(-1)?.push(item);
  }
  return portions;
}
