/**
 * The game fills values into its texts, as in "Every {n} shots". We don't know them, so that what says them is left
 * out of a line; a line that is about nothing else is not shown.
 */

const PLACEHOLDER = /\{[a-z][a-z\d_]*\}/i;
const { source: VALUE } = PLACEHOLDER;

const CLAUSES_WITH_VALUES: readonly RegExp[] = [
  new RegExp(`\\s*[—–-][^{}\\r\\n]*${VALUE}[^{}\\r\\n]*`, "gi"),
  new RegExp(`\\([^()]*${VALUE}[^()]*\\)`, "gi"),
  new RegExp(VALUE, "gi"),
];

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
