/** What a text is parsed to may take many times its memory, and the host's whole attention: both are bounded here. */
const DEEPEST = 64;
const MOST_VALUES = 3_000_000;

/** Parses JSON that others have written. Fails before it begins when there is too much in it. */
export function parseForeignJson(text: string): unknown {
  let depth = 0;
  let values = 1;
  for (let at = 0; at < text.length; at++) {
    const sign = text[at];
    if (sign === '"') at = endOfString(text, at);
    else if (sign === ",") values++;
    else if (sign === "]" || sign === "}") depth--;
    else if (sign === "[" || sign === "{") {
      depth++;
      values++;
    }
    if (depth > DEEPEST || values > MOST_VALUES) throw new Error("There is too much in it.");
  }
  return JSON.parse(text);
}

/** Undefined for what is none: the parser's own words would mean nothing to a player. */
export function foreignJson(text: string): unknown {
  try {
    return parseForeignJson(text);
  } catch {
    return undefined;
  }
}

function endOfString(text: string, start: number): number {
  for (let end = text.indexOf('"', start + 1); end > 0; end = text.indexOf('"', end + 1)) {
    let slashes = 0;
    while (text[end - 1 - slashes] === "\\") slashes++;
    if (slashes % 2 === 0) return end;
  }
  return text.length;
}
