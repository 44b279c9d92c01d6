/*
 * Sums the points that an item's aspects give to each skill and makes one card row of each sum.
 * Rows are gathered by the key from `skillKey`, in the order in which skills first turn up, and
 * what is lacking goes into the caller's `missing` set. Names come from the progress graphs,
 * pictures and hunters from `skills`.
 */
import { numberOf, recordOf, recordsOf, textOf } from "../../../../../shared/loose_values.ts";
import type { EquipmentStatRow } from "../../../shared/card_record.ts";
import { reference } from "../../game_data/references.ts";
import { pairsOf } from "../../game_data/values.ts";
import type { Definitions } from "../data/dumps.ts";
import { skillKey } from "../data/skills.ts";
import type { AspectEntry } from "../definitions/assemble_item.ts";
import type { StatData } from "../stat_data.ts";
import { iconUrl } from "./icon_url.ts";

/** The skills that a class mod raises, each once with all its points. */
export function passiveRows(
  aspects: readonly AspectEntry[],
  { skills, progressGraphs }: Pick<StatData, "skills" | "progressGraphs">,
  missing: Set<string>,
): EquipmentStatRow[] {
  const rows = new Map<string, Required<Pick<EquipmentStatRow, "name" | "points" | "hunter" | "image">>>();
  for (const { definition } of aspects) {
    if (!textOf(definition.structtype).includes("ClassModPassivesAspect")) continue;
    const points = numberOf(definition.points);
    for (const { progressgraph, nodename } of recordsOf(definition.passives)) {
      const key = skillKey(progressgraph, nodename);
      // Points that are no number are noted for each of the aspect's skills and add nothing; a
      // skill with no other points gets no row.
      if (points === undefined) {
        missing.add(`passive_points:${key}`);
        continue;
      }
      const skill = skills.get(key);
      if (!skill?.icon) missing.add(`passive_icon:${key}`);
      const node = textOf(nodename);
      // Name, picture and hunter are settled at the first meeting; later ones raise the points
      // alone, so 1 and then "2" end as `+3`.
      const row = rows.get(key) ?? {
        name: aliasOf(reference(progressgraph, "progress_graph"), node, progressGraphs) || node,
        image: iconUrl(skill?.icon),
        hunter: skill?.hunter ?? "",
        points: 0,
      };
      rows.set(key, { ...row, points: row.points + points });
    }
  }
  return [...rows].map(([ident, row]) => ({ ident, ...row, comparison: "", value: `+${row.points}` }));
}

/** What a skill is called where its tree, or the one that this builds on, says so. */
function aliasOf(graph: string, node: string, graphs: Definitions): string {
  // Parents may lead back to a graph already visited; the set ends the walk there.
  const seen = new Set<string>();
  for (let key = graph; key && !seen.has(key); key = reference(graphs.get(key)?.parent, "progress_graph")) {
    seen.add(key);
    const found = pairsOf(graphs.get(key)?.nodes).find((pair) => textOf(pair.key) === node);
    const { alias } = recordOf(found?.value);
    // A node listed without an alias doesn't end the search: the parent graph may still name it.
    if (alias) return textOf(alias);
  }
  return "";
}
