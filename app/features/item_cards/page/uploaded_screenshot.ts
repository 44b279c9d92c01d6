/** A picture that somebody has published together with an item. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { type PictureSites, pictureOn } from "../shared/picture_sites.ts";

const SITES = ["codeSite", "rollSite", "communityLibrary"] as const;

async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** Items are changed and keep their picture: it counts only where it shows this very item. */
export async function uploadedScreenshot(item: unknown, sites: () => Promise<PictureSites>) {
  const { serial, image_url, image_serial_hash, image_source } = recordOf(item);
  if (!image_url || !image_serial_hash || image_serial_hash !== (await sha256(String(serial)))) return;
  const known = await sites();
  const address = SITES.map((site) => pictureOn(site, image_url, known)).find(Boolean);
  return address ? { address, caption: textOf(image_source) || "Community screenshot" } : undefined;
}
