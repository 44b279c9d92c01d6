import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import type { CardRecord } from "../../shared/card_record.ts";
import { entriesOf, rowsOf } from "../game_data/dump_entries.ts";
import { stripUiStatFormatText } from "../game_data/localised_texts.ts";
import { referenceWithin } from "../game_data/references.ts";
import { aspectsOf, partsInDumps } from "./inv_parts.ts";
import type { ItemName } from "./item_names.ts";
import { type ItemPart, lookupPart, scopedKey } from "./part_lookup.ts";
import type { PartRuleRow } from "./part_rules.ts";

/** What a part writes on its item's card. */
interface PerkRow {
  /** The kind of item, as the card says it. */
  item_type: string;
  red: readonly string[];
  desc: readonly string[];
}

export type PerkIndex = ReadonlyMap<string, PerkRow>;

/** Where on the card a text stands tells what it is. */
const TEXT_KINDS: readonly [group: RegExp, kind: keyof PerkRow][] = [
  [/RedText/, "red"],
  [/TypeLine/, "item_type"],
  [/Secondary/, "desc"],
  [/^(?!.*(Primary|Headline)).*Text/s, "desc"],
];

const textKey = (kind: keyof PerkRow, id: string): string => `${kind}:${id.toLowerCase()}`;

/** The base game and its content packs may each have a text of another kind under one id. */
function cardTexts(uiStatDumps: readonly unknown[]): ReadonlyMap<string, string> {
  const rows = uiStatDumps.flatMap((dump) => entriesOf(dump, "ui_stat")).flatMap(rowsOf);
  return new Map(
    rows.flatMap(([id, row]): [string, string][] => {
      const { displaygroup, statvalue } = recordOf(row);
      const text = stripUiStatFormatText(recordOf(statvalue).formattext);
      const kind = TEXT_KINDS.find(([group]) => group.test(textOf(displaygroup)))?.[1];
      return text && kind ? [[textKey(kind, id), text]] : [];
    }),
  );
}

export function buildPerkIndexFromUiAndInv(
  uiStatDumps: readonly unknown[],
  invDumps: readonly unknown[],
): PerkIndex {
  const texts = cardTexts(uiStatDumps);
  const index = new Map<string, PerkRow>();
  for (const { root, key, part } of partsInDumps(invDumps)) {
    const ids = aspectsOf(part, "UIStatAspect")
      .flatMap(({ uistatstoinclude }) => uistatstoinclude)
      .map((stat) => referenceWithin(stat, "ui_stat"));
    const linesOf = (kind: keyof PerkRow) => ids.flatMap((id) => texts.get(textKey(kind, id)) ?? []);
    const cleaned = (lines: string[]) => [...new Set(lines.map(sanitizePerkPreviewText).filter(Boolean))];
    const row = {
      item_type: linesOf("item_type").at(-1) ?? "",
      red: cleaned(linesOf("red")),
      desc: cleaned(linesOf("desc")),
    };
    if (!row.item_type && !row.red.length && !row.desc.length) continue;
    if (root) index.set(scopedKey({ root, key }), row);
    if (!index.has(key)) index.set(key, row);
  }
  return index;
}

/** Parts whose red text says what the item is, even when nothing else does. */
const UNIQUE_CARRIER = /spinning_blade|hopscotch|triplebypass|conflux|roulette|star_helix|kindread|mantra/;

/** Every part describes itself; red text comes from the parts that make the item what it is called. */
export function collectPerks(
  parts: readonly ItemPart[],
  perkByPart: PerkIndex,
  partRules: ReadonlyMap<string, PartRuleRow>,
  { hit, unique_name }: Pick<ItemName, "hit" | "unique_name">,
): Pick<CardRecord, "perk_lines" | "red_text" | "description_lines"> {
  const name = unique_name.toLowerCase();
  const namesItem = (part: ItemPart): boolean => {
    if (!name) return UNIQUE_CARRIER.test(part.key);
    const names = lookupPart(partRules, part)?.np_names ?? [];
    return part === hit?.part || names.some((own) => own.toLowerCase() === name);
  };
  const shiny: string[] = [];
  const naming: string[] = [];
  const descriptions: string[] = [];
  for (const part of parts) {
    // A part of the same name in another table has other texts.
    const row = perkByPart.get(part.root ? scopedKey(part) : part.key);
    if (!row) continue;
    descriptions.push(...row.desc);
    if (part.key.includes("shiny")) shiny.push(...row.red);
    else if (namesItem(part)) naming.push(...row.red);
  }
  const red_text = [...new Set([...shiny, ...naming])];
  const description_lines = [...new Set(descriptions)];
  return { red_text, description_lines, perk_lines: [...red_text, ...description_lines] };
}

const PLACEHOLDER = /\{[a-z][a-z\d_]*\}/i;
const { source: VALUE } = PLACEHOLDER;

const CLAUSES_WITH_VALUES: readonly RegExp[] = [
  new RegExp(`\\s*[—–-][^{}\\r\\n]*${VALUE}[^{}\\r\\n]*`, "gi"),
  new RegExp(`\\([^()]*${VALUE}[^()]*\\)`, "gi"),
  new RegExp(VALUE, "gi"),
];

/**
 * The game fills values into its texts, as in "Every {n} shots". We don't know them, so that what says them is left
 * out of a line; a line that is about nothing else is not shown.
 */
export function sanitizePerkPreviewText(text: string): string {
  const line = text.trim();
  const at = line.search(PLACEHOLDER);
  if (at < 0) return line;
  if (at === 0 || /^every\s+\{/i.test(line)) return "";
  // "Name — what it does": the name stands for itself.
  const title = /^([^—–{-][^—–{]*?)\s*[—–-]/.exec(line)?.[1];
  if (title) return title.replace(/\s+/g, " ");
  const rest = CLAUSES_WITH_VALUES.reduce((left, clause) => left.replace(clause, ""), line)
    .replace(/\s{2,}/g, " ")
    .replace(/\s+([.,;:!])/g, "$1")
    .trim();
  return PLACEHOLDER.test(rest) || /^[—–:.\s-]*$/.test(rest) ? "" : rest;
}
