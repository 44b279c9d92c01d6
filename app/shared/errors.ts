/** What a caught value says to people. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** What it says to programs, as in "ENOENT" for a missing file; empty when it says nothing. */
export const codeOf = (error: unknown): string =>
  error instanceof Error && "code" in error ? String(error.code ?? "") : "";

/** For the `catch` of what may well be missing: then there is nothing. */
export function noneIfMissing(error: unknown): undefined {
  if (codeOf(error) !== "ENOENT") throw error;
}
