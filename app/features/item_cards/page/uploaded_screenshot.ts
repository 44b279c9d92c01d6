/** A picture that somebody has published together with an item. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { sha256 } from "../../../shared/sha256.ts";
import { type PictureSites, pictureOn } from "../shared/picture_sites.ts";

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
