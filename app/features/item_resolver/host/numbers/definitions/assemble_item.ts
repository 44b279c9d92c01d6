import { messageOf } from "../../../../../shared/errors.ts";
import { recordOf, recordsOf } from "../../../../../shared/loose_values.ts";
import { reference } from "../../game_data/references.ts";
import type { Definition, Definitions } from "../data/dumps.ts";
import type { StatData } from "../stat_data.ts";
import { resolveAspect } from "./aspects.ts";
import { lineageOf, mergeDefinition } from "./inheritance.ts";
import { collectItemSources, type ItemSource, type PartsOfItem } from "./item_sources.ts";

export interface AspectEntry {
  /** The id of what brings it along. */
  source: string;
  definition: Definition;
}

/** All that the game's data says of an item. Nothing is chosen yet: aspects that exclude each other are all there. */
export interface ItemAssembly {
  sources: ItemSource[];
  aspects: AspectEntry[];
  /** References to the rows that its card may show. */
  uiStats: unknown[];
  stats: Definitions | null;
  errors: string[];
}

export function assembleItemDefinitions(data: StatData, item: PartsOfItem): ItemAssembly {
  const { sources, errors } = collectItemSources(data, item);
  const assembly: ItemAssembly = { sources, aspects: [], uiStats: [], stats: null, errors };
  for (const { id, definition } of sources) {
    assembly.uiStats.push(...listOf(definition.uistats));
    for (const aspect of listOf(definition.aspects)) {
      try {
        assembly.aspects.push({ source: id, definition: resolveAspect(aspect, data.invAspects) });
      } catch (reason) {
        errors.push(`${id}: ${messageOf(reason)}`);
      }
    }
  }
  try {
    assembly.stats = resolveStatDefinition(statKeyOf(sources), data.invStats);
  } catch (reason) {
    errors.push(messageOf(reason));
  }
  return assembly;
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function statKeyOf(sources: readonly ItemSource[]): string {
  const key = sources
    .filter(({ kind }) => kind === "item")
    .map(({ definition }) => reference(definition.stats, "inv_stat"))
    .findLast(Boolean);
  if (!key) throw new Error("Missing item stat configuration");
  return key;
}

/** By name: how points of a stat change an attribute. A kind of item adds to what it inherits, name by name. */
function resolveStatDefinition(key: string, invStats: Definitions): Definitions {
  const { members, error } = lineageOf(key.toLowerCase(), {
    find: (name) => invStats.get(name),
    parentOf: ({ parent }) => reference(parent, "inv_stat"),
    cycle: "Stat inheritance cycle",
    missing: "Missing stat definition",
  });
  if (error) throw new Error(error);
  const stats = new Map<string, Definition>();
  for (const [name, stat] of members.flatMap(({ definition }) => statsIn(definition))) {
    const known = name.toLowerCase();
    stats.set(known, mergeDefinition(stats.get(known) ?? {}, recordOf(stat)));
  }
  return stats;
}

const statsIn = ({ attributes }: Definition) =>
  recordsOf(recordOf(attributes).attribute).flatMap((stats) => Object.entries(stats));
