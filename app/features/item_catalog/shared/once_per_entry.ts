/** Lists are searched at every letter, so what it takes is worked out once for each of their entries. */

import type { CodeCatalogEntry } from "./code_catalog.ts";

export function oncePerEntry<Fact>(workOut: (entry: CodeCatalogEntry) => Fact) {
  const known = new WeakMap<CodeCatalogEntry, Fact>();
  return (entry: CodeCatalogEntry): Fact => {
    const fact = known.get(entry) ?? workOut(entry);
    known.set(entry, fact);
    return fact;
  };
}
