import { recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { referenceWithin } from "../game_data/references.ts";
import { isOn } from "../game_data/values.ts";
import { aspectsOf, partsInDumps } from "./inv_parts.ts";
import { scopedKey } from "./part_lookup.ts";

/** What a part does for its item's name. */
export interface PartNaming {
  /** These three are ids of name parts. */
  prefixes: string[];
  titles: string[];
  suffixes: string[];
  /** The row for this part in the name tables of its kind of gear. */
  tableRow: string;
  disablePrefixes: boolean;
  /** The skills that a class mod's part gives. */
  passives: string[];
}

export interface PartMetaRow {
  tags: string[];
  naming: PartNaming | null;
}

export function buildPartTagAndStatIndex(invDumps: readonly unknown[]): ReadonlyMap<string, PartMetaRow> {
  const index = new Map<string, PartMetaRow>();
  for (const { root, key, part } of partsInDumps(invDumps)) {
    const row = { tags: tagsOf(part), naming: namingOf(part) };
    if (root) {
      const scoped = scopedKey({ root, key });
      const known = index.get(scoped);
      const tags = [...new Set([...(known?.tags ?? []), ...row.tags])];
      index.set(scoped, { tags, naming: known?.naming ?? row.naming });
    }
    if (!index.has(key)) index.set(key, row);
  }
  return index;
}

function tagsOf({ addtags, basetags }: Record<string, unknown>): string[] {
  const items = [addtags, basetags].flat().flatMap((item) => (isRecord(item) ? Object.values(item) : item));
  return [...new Set(items.map((tag) => textOf(tag).toLowerCase()).filter(Boolean))];
}

function namingOf(part: Record<string, unknown>): PartNaming | null {
  const aspects = aspectsOf(part, "InventoryNamingAspect");
  const idsIn = (list: string) =>
    aspects
      .flatMap((aspect) => aspect[list])
      .map((item) => referenceWithin(item, "inv_name_part"))
      .filter(Boolean);
  const naming = {
    prefixes: idsIn("prefixpartlist"),
    titles: idsIn("titlepartlist"),
    suffixes: idsIn("suffixpartlist"),
    tableRow: aspects.map(({ datatablerowname }) => textOf(datatablerowname)).findLast(Boolean) ?? "",
    disablePrefixes: aspects.some(({ bdisableprefixes }) => isOn(bdisableprefixes)),
    passives: aspectsOf(part, "ClassModPassivesAspect")
      .flatMap(({ passives }) => recordsOf(passives))
      .map(({ nodename }) => textOf(nodename).toLowerCase())
      .filter(Boolean),
  };
  return Object.values(naming).some((value) => (Array.isArray(value) ? value.length : value)) ? naming : null;
}
