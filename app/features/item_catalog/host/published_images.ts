/** Which codes come with a picture of the very item. */

import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import {
  type PictureSites,
  type PublishedImage,
  type PublishedImages,
  pictureOn,
} from "../../item_cards/shared/index.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";

/** `siteRows` are the code site's own: in the catalog, the picture of another list may stand before its. */
export function publishedImages(
  entries: readonly CodeCatalogEntry[],
  siteRows: readonly unknown[],
  sites: PictureSites,
): PublishedImages {
  const screenshots = recordsOf([...entries, ...siteRows]).flatMap(
    ({ serial, base85, image_url, image, name }) => {
      const code = textOf(serial, base85);
      const address = pictureOn("codeSite", textOf(image_url, image), sites);
      return code && address ? [[code, published("qeb", address, name)] as const] : [];
    },
  );
  const drawn = entries.flatMap(({ serial, vazarided_card_url, name }) => {
    const address = vazarided_card_url && pictureOn("rollSite", vazarided_card_url, sites);
    return address ? [[serial, published("Vazarided", address, name)] as const] : [];
  });
  return { screenshots: new Map(screenshots), drawn: new Map(drawn) };
}

const published = (source: PublishedImage["source"], image: string, name: unknown): PublishedImage => ({
  state: "ready",
  source,
  image,
  itemCard: { name: textOf(name) },
});
