/** A text in quotes, or any other single sign. */
const PART = /"(?:[^"\\]|\\.)*"|[^\s"]/g;

/**
 * Sets one member of the object that a JSON text holds. All else stays as it was written: a 1.0 would come back as 1
 * from the parser, and a large number as another one.
 */
export function withJsonMember(text: string, name: string, value: unknown): string {
  const written = JSON.stringify(value);
  const { found, last } = findMember(text, name);
  if (found) return text.slice(0, found.start) + written + text.slice(found.end);
  if (!last) return `{\n    ${JSON.stringify(name)}: ${written}\n}\n`;
  const [, indent] = /^\s*\{(\s*)/.exec(text) ?? [];
  return `${text.slice(0, last.end)},${indent}${JSON.stringify(name)}: ${written}${text.slice(last.end)}`;
}

interface Span {
  start: number;
  end: number;
}

/** The value of the member, and that of the last one. */
function findMember(text: string, name: string): { found?: Span; last?: Span } {
  const spans: { found?: Span; last?: Span } = {};
  let depth = 0;
  let key: string | undefined;
  let value: Span | undefined;
  for (const { 0: part, index } of text.matchAll(PART)) {
    if (part === "}" || part === "]") depth--;
    if ((depth === 1 && part === ",") || depth === 0) {
      if (value) spans.last = value;
      // Of two members with one name, every reader takes the later one.
      if (value && key === name) spans.found = value;
      key = undefined;
      value = undefined;
    } else if (key === undefined) key = JSON.parse(part);
    else if (value) value.end = index + part.length;
    else if (part !== ":") value = { start: index, end: index + part.length };
    if (part === "{" || part === "[") depth++;
  }
  return spans;
}
