/** Whether a text holds each word of a search, in whatever order the user remembers them. */
export function holdsWords(text: string, search: string): boolean {
  const held = text.toLowerCase();
  return search
    .toLowerCase()
    .split(/\s+/)
    .every((word) => held.includes(word));
}
