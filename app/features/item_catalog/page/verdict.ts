import type { Kind } from "../../../page/controls/lines.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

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
