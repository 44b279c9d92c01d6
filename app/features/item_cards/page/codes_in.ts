/** The different item codes of a text, in their order; those from a chat may stand in its code marks. */
export const codesIn = (text: string): string[] => {
  const codes = text.split(/\s+/).flatMap((word) => /^(`*)(@U.+?)\1$/.exec(word)?.[2] ?? []);
  return [...new Set(codes)];
};
