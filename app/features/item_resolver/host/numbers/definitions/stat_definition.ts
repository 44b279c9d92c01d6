import { recordOf, recordsOf } from "../../../../../shared/loose_values.ts";
import { reference } from "../../game_data/references.ts";
import type { Definition, Definitions } from "../data/dumps.ts";
import { lineageOf, mergeDefinition } from "./inheritance.ts";

/** By name: how points of a stat change an attribute. A kind of item adds to what it inherits, name by name. */
export function resolveStatDefinition(key: string, invStats: Definitions): Definitions {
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
