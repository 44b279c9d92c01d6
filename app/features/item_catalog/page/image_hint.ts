/** Why cards may have no pictures from the web. */

import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

const isFromQeb = ({ sources }: CodeCatalogEntry): boolean =>
  sources.some((source) => source.toLowerCase() === "qeb");

const hasImage = ({ image_url }: CodeCatalogEntry): boolean => image_url !== "";

export function imageHint(entries: readonly CodeCatalogEntry[]): string {
  const images = entries.filter(hasImage).length;
  const qeb = entries.filter(isFromQeb);
  const qebImages = qeb.filter(hasImage).length;
  if (qeb.length && !qebImages) {
    return "QEB image metadata is not in this local cache yet. Click Refresh QEB once to load website images.";
  }
  if (qebImages < qeb.length) {
    return `${qebImages}/${qeb.length} QEB rows include images; local, Lootlemon, and custom rows may not.`;
  }
  if (!images) return entries.length ? "No image URLs are available for these local rows." : "";
  return `${images}/${entries.length} visible rows include image URLs.`;
}
