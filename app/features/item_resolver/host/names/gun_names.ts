import type { NameParts } from "./name_parts.ts";
import { type ItemPart, scopedKey } from "./part_lookup.ts";
import type { PartMetaRow } from "./part_meta.ts";

/** A name, and the part that gives it. */
export interface NamingHit {
  name: string;
  part: ItemPart;
}

/** Of the titles that a gun's parts bring along, the one of the highest priority; of equal ones, the first. */
export function pickWeaponTitle(
  parts: readonly ItemPart[],
  partMeta: ReadonlyMap<string, PartMetaRow>,
  nameParts: NameParts,
): NamingHit | undefined {
  const titles = parts.flatMap((part) =>
    // A part of the same name in another table may have another title.
    (partMeta.get(scopedKey(part))?.naming?.titles ?? []).flatMap((id) => {
      const title = nameParts.get(id.toLowerCase());
      return title ? [{ name: title.display, priority: title.priority, part }] : [];
    }),
  );
  return titles.toSorted((one, other) => other.priority - one.priority)[0];
}
