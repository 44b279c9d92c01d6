import { madeOnce } from "../../../../shared/made_once.ts";
import { resolverParts } from "../../../item_resolver/host/index.ts";
import type { CardRecord } from "../../../item_resolver/shared/index.ts";
import type { EditorItem, ItemData } from "../../shared/editor_api.ts";

type ItemFacts = Pick<EditorItem, "name" | "rarity" | "type">;

async function load(sourceRoot: string) {
  const { loadResolver, itemKinds, partsOfKind } = await resolverParts();
  const { ctx, resolveFromHuman } = loadResolver({ sourceRoot });
  return {
    kinds: () => itemKinds(ctx.typeIdIndex),
    parts: (kind: number) => partsOfKind(kind, ctx.typeIdIndex, ctx.perkByPart),
    resolveFromHuman,
  };
}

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

/** Reads what is known of items at the first question: the game's own data is large. */
export function createItemData(resources: string) {
  const known = madeOnce(() => load(resources));

  /** By the items' texts: the same ones come again after each save. */
  const described = new Map<string, ItemFacts>();

  return {
    async describe(texts: readonly string[]): Promise<ItemFacts[]> {
      const { resolveFromHuman } = await known();
      return texts.map((text) => {
        const facts = described.get(text) ?? factsOf(resolveFromHuman(text));
        described.set(text, facts);
        return facts;
      });
    },

    /** All kinds, or the parts of one. */
    async read(kind: number): Promise<ItemData> {
      const { kinds, parts } = await known();
      return kind ? { kinds: [], parts: parts(kind) } : { kinds: kinds(), parts: [] };
    },
  };
}
