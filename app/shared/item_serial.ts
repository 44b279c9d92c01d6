/**
 * Finds every item code in a text: "@U" and the longest run of its alphabet. A blank, a comma, a point or a quote
 * ends a code; two codes written without one between them are a single match.
 */
export const BASE85_RE = /@U[0-9A-Za-z!#$%&()*+\-;<=>?@^_`{/}~]+/g;
