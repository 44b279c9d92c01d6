/** What is known of a code beside its list, which leaves much of it out. */

import type { Kind } from "../../../page/controls/lines.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

export interface CatalogItem extends CodeCatalogEntry {
  element?: string;
  damage_type?: string;
  perk_lines?: string[];
  red_text?: string[];
}

const known = new WeakMap<CodeCatalogEntry, CatalogItem>();

export const itemOf = (entry: CodeCatalogEntry): CatalogItem => known.get(entry) ?? entry;

export const isKnown = (entry: CodeCatalogEntry): boolean => known.has(entry);

export const keepItem = (entry: CodeCatalogEntry, item: CatalogItem): unknown => known.set(entry, item);

interface Verdict {
  label: "Legit" | "Modded" | "Error" | "Unchecked";
  kind: Kind;
}

const LEGIT: Verdict = { label: "Legit", kind: "ok" };
const MODDED: Verdict = { label: "Modded", kind: "warning" };
const UNCHECKED: Verdict = { label: "Unchecked", kind: "" };

/** Lists have words of their own for it. */
const VERDICTS = new Map<string, Verdict>([
  ["PASS", LEGIT],
  ["LEGIT", LEGIT],
  ["FAIL", MODDED],
  ["MODDED", MODDED],
  ["ERROR", { label: "Error", kind: "bad" }],
]);

/** What the validator has said of a code, whoever has asked it. */
export const verdictOf = ({ brevane_validator }: Pick<CodeCatalogEntry, "brevane_validator">): Verdict =>
  VERDICTS.get(brevane_validator.toUpperCase()) ?? UNCHECKED;

export const VERDICT_LABELS = [...new Set([...VERDICTS.values(), UNCHECKED].map(({ label }) => label))];
