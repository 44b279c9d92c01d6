/**
 * The body of a reply, as far as it is no larger than this: a peer must not fill the memory. `heard` is called for
 * each part that arrives.
 */
export async function limitedBody(
  reply: Response,
  largest: number,
  refusal: string,
  heard?: () => void,
): Promise<Buffer> {
  const parts: Uint8Array[] = [];
  let size = 0;
  // Leaving early ends the download.
  for await (const part of reply.body ?? []) {
    heard?.();
    size += part.length;
    if (size > largest) throw new Error(refusal);
    parts.push(part);
  }
  return Buffer.concat(parts);
}
