import { parseNum } from "../../game_data/values.ts";
import type { AspectEntry } from "../definitions/assemble_item.ts";

/** A gun may fire in two ways, each with its bit. A card shows the first, and what holds for all. */
export const isPrimary = ({ definition: { usemodebitmask } }: AspectEntry): boolean =>
  !parseNum(usemodebitmask) || includesPrimary(usemodebitmask);

export const includesPrimary = (mask: unknown): boolean => ((parseNum(mask) ?? 1) & 1) === 1;
