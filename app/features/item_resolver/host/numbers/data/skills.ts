/*
 * Collects the skills found in the trees into one map, keyed by progress graph and skill name so
 * that equal names in different graphs stay apart. Lookups must build their key with skillKey too,
 * and a skill met again under the same key replaces the earlier one.
 */
import { recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { reference } from "../../game_data/references.ts";
import type { Definitions } from "./dumps.ts";

export interface Skill {
  icon: unknown;
  hunter: string;
}

export const skillKey = (graph: unknown, name: unknown): string =>
  `${reference(graph, "progress_graph")}:${textOf(name)}`;

/** Every skill of the hunters' trees. */
export function loadSkills(trees: Definitions): ReadonlyMap<string, Skill> {
  const skills = new Map<string, Skill>();
  for (const tree of trees.values()) {
    const hunter = textOf(tree.vaulthuntername);
    for (const { progressgraph, tiers } of recordsWithin(tree)) {
      for (const { name, icon } of recordsOf(tiers).flatMap(({ nodes }) => recordsOf(nodes))) {
        if (progressgraph) skills.set(skillKey(progressgraph, name), { icon, hunter });
      }
    }
  }
  return skills;
}

/**
 * Goes depth first through arrays and records and yields a record before what it contains, so
 * graphs are found at whatever depth they are nested.
 */
function* recordsWithin(value: unknown): Generator<Record<string, unknown>> {
  if (isRecord(value)) yield value;
  for (const inner of Array.isArray(value) ? value : Object.values(recordOf(value)))
    yield* recordsWithin(inner);
}
