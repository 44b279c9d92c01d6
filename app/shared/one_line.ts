/**
 * Runs of white space become single blanks, and none is left at the ends. Single blanks are not written anew: nearly
 * every text is in order as it is.
 */
export const oneLine = (text: string): string => text.trim().replace(/\s{2,}|[^\S ]/g, " ");
