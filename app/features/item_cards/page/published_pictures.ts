/** Pictures that others have published with an item, for as long as their sites answer. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { sha256 } from "../../../shared/sha256.ts";
import { type PictureSites, pictureOn } from "../shared/picture_sites.ts";
import type { loadPicture } from "./game_card.ts";

const SITES = ["codeSite", "rollSite", "communityLibrary"] as const;

/** A folder that waits for its review brings its pictures along: only its owner's host may fetch them. */
const isInline = (address: unknown): address is string =>
  typeof address === "string" && address.startsWith("data:image/jpeg;base64,");

/** Items are changed and keep their picture: it counts only where it shows this very item. */
export async function uploadedScreenshot(item: unknown, sites: () => Promise<PictureSites>) {
  const { serial, image_url, image_serial_hash, image_source } = recordOf(item);
  if (!image_url || !image_serial_hash || image_serial_hash !== (await sha256(String(serial)))) return;
  const known = await sites();
  const address = isInline(image_url)
    ? image_url
    : SITES.map((site) => pictureOn(site, image_url, known)).find(Boolean);
  return address ? { address, source: textOf(image_source) } : undefined;
}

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
