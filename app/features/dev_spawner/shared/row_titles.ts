import { devHasTokenOverlap, devNormalizeSearch } from "./actor_names.ts";
import type { Actor } from "./known_actors.ts";

export interface RowTitle {
  primary: string;
  /** Empty when there is nothing else to say. */
  secondary: string;
}

/** A label that is no name: none at all, question marks, or the key in other words. */
const saysNothing = ({ referenceLabel: label, key }: Actor): boolean =>
  /^[-_\s?]*$/.test(label) ||
  devNormalizeSearch(label) === devNormalizeSearch(key) ||
  /^(io|char|ai|bp)[_\s]/i.test(label);

/** What a boss of the Example List is called, and what else to say of its name. */
export function devQuickPickLabelInfo(actor: Actor): RowTitle {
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
  return { primary: derivedLabel, secondary: "" };
}

/** What the player calls a favorite, and what else it is called. */
export function devMyFavoriteLabelInfo(
  { displayName, referenceLabel, derivedLabel }: Actor,
  ownLabel: string,
): RowTitle {
  const primary = ownLabel || displayName || referenceLabel || derivedLabel;
  const isOther = (name: string) => name && devNormalizeSearch(name) !== devNormalizeSearch(primary);
  if (isOther(displayName)) return { primary, secondary: `Mapped: ${displayName}` };
  return { primary, secondary: isOther(referenceLabel) ? `Reference: ${referenceLabel}` : "" };
}

/** What a new favorite is called, until the player gives it another name. */
export const devFavoriteLabelForActor = ({ displayName, referenceLabel, derivedLabel }: Actor): string =>
  displayName || referenceLabel || derivedLabel;
