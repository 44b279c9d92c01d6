/** Pictures that others have published with an item, for as long as their sites answer. */

import type { loadPicture } from "./load_picture.ts";

/** A site that has no such picture says so sooner. */
const SILENT_MS = 3000;
const LEFT_ALONE_MS = 30_000;

interface Surroundings {
  load: typeof loadPicture;
  /** Milliseconds on a clock that never jumps. */
  now(): number;
}

/** In a list, each card would wait anew for a site that can't be reached. */
export function createPublishedPictures({ load, now }: Surroundings) {
  /** When a silent site is asked again, by its origin. */
  const silentUntil = new Map<string, number>();

  return async (address: string, name: string): Promise<HTMLImageElement> => {
    const { origin } = new URL(address);
    const from = now();
    if (from < (silentUntil.get(origin) ?? 0)) throw new Error("The site of this picture does not answer");
    try {
      const picture = await load(address, name);
      silentUntil.delete(origin);
      return picture;
    } catch (error) {
      if (now() - from >= SILENT_MS) silentUntil.set(origin, now() + LEFT_ALONE_MS);
      throw error;
    }
  };
}
