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

/** No card waits for a site that has just kept another one waiting in vain. */
export function createPublishedPictures({ load, now }: Surroundings) {
  /** When a silent site is asked again, by its origin. */
  const silentUntil = new Map<string, number>();

  async function ask(origin: string, address: string, name: string): Promise<HTMLImageElement> {
    const from = now();
    try {
      const picture = await load(address, name);
      silentUntil.delete(origin);
      return picture;
    } catch (error) {
      if (now() - from < SILENT_MS) silentUntil.delete(origin);
      else silentUntil.set(origin, now() + LEFT_ALONE_MS);
      throw error;
    }
  }

  return async (address: string, name: string): Promise<HTMLImageElement> => {
    const { origin } = new URL(address);
    const until = silentUntil.get(origin);
    if (until === undefined) return ask(origin, address, name);
    if (now() >= until) {
      // Its answer is for the cards to come.
      silentUntil.set(origin, Number.POSITIVE_INFINITY);
      ask(origin, address, name).catch(() => {});
    }
    throw new Error("The site of this picture does not answer");
  };
}
