/** What an actor's key says by itself, and how players' words find it. */

export const devActorLooksLikeCharacter = (actor: string): boolean => /^(char|testchar|ai)_/i.test(actor);

export const devActorLooksLikeInteractiveObject = (actor: string): boolean =>
  /^(IO_|io_|InteractiveObject|BP_Interactive)/.test(actor);

/** The longest first. */
const PREFIXES = ["InteractiveObject", "TESTChar", "BPActor", "BPChar", "Char", "NPC", "AI", "BP", "IO"];

/** A word may begin with the same letters: "Airstrike" is no "AI" called "rstrike". */
const endsPrefix = (rest: string): boolean => /^[_A-Z\d]/.test(rest);

/** "Char_TED_Turret_Hover" is "TED Turret Hover". */
export function devActorDerivedLabel(actor: string): string {
  const key = actor.toLowerCase();
  const prefix = PREFIXES.find(
    (prefix) => key.startsWith(prefix.toLowerCase()) && endsPrefix(actor.slice(prefix.length)),
  );
  const words = actor
    .slice(prefix?.length ?? 0)
    .replace(/[_\s]+/g, " ")
    .replace(/([a-z\d])([A-Z])/g, "$1 $2")
    .trim();
  return words || actor.trim();
}

export const devNormalizeSearch = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, " ")
    .trim();

/** Shorter words are in too many names to say anything. */
const devSearchTokens = (text: string): string[] =>
  devNormalizeSearch(text)
    .split(" ")
    .filter((word) => word.length >= 3);

export function devHasTokenOverlap(left: string, right: string): boolean {
  const words = new Set(devSearchTokens(right));
  return devSearchTokens(left).some((word) => words.has(word));
}
