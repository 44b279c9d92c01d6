import { devHasTokenOverlap, devNormalizeSearch } from "./actor_names.ts";
import type { Actor } from "./known_actors.ts";

/** A label that is no name: none at all, question marks, or the key in other words. */
const saysNothing = ({ referenceLabel: label, key }: Actor): boolean =>
  /^[-_\s?]*$/.test(label) ||
  devNormalizeSearch(label) === devNormalizeSearch(key) ||
  /^(io|char|ai|bp)[_\s]/i.test(label);

/** What a boss of the Example List is called, and what else to say of its name. */
export function devQuickPickLabelInfo(actor: Actor): { primary: string; secondary: string } {
  const { key, displayName, referenceLabel, derivedLabel, categories } = actor;
  const names = [displayName, key, derivedLabel, ...categories].join(" ");
  const isForeign = displayName && !devHasTokenOverlap(referenceLabel, names);
  if (!saysNothing(actor) && !isForeign) {
    const isSame = devNormalizeSearch(displayName) === devNormalizeSearch(referenceLabel);
    return { primary: referenceLabel, secondary: displayName && !isSame ? `Mapped: ${displayName}` : "" };
  }
  if (displayName) {
    return { primary: displayName, secondary: referenceLabel && `Reference: ${referenceLabel}` };
  }
  return { primary: derivedLabel, secondary: key };
}
