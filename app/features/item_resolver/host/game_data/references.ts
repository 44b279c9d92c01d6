/** Rows point to others by texts of the form `kind'id'`. */

const textOf = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value) : "";

const within = new Map<string, RegExp>();

/** The id of the first such reference anywhere in a text, as it is written; empty without one. */
export function referenceWithin(value: unknown, kind: string): string {
  let pattern = within.get(kind);
  if (!pattern) {
    pattern = new RegExp(`${kind}'([^']*)'`, "i");
    within.set(kind, pattern);
  }
  return pattern.exec(textOf(value))?.[1] ?? "";
}

/** The key of what a reference of this kind points to. Any other text around it makes it none. */
export function reference(value: unknown, kind: string): string {
  const [, found = "", id = ""] = /^([^']*)'([^']*)'$/.exec(textOf(value)) ?? [];
  return found.toLowerCase() === kind ? id.toLowerCase() : "";
}
