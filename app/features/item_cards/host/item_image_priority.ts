/** Which rows of the code catalogs come with a picture of the very item that they name. */

import { createHash } from "node:crypto";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { CatalogCardImage } from "../shared/card_pictures.ts";
import { type PictureSites, pictureOn } from "../shared/picture_sites.ts";

export type PublishedImage = Required<Omit<CatalogCardImage, "serial">>;

/** By the item's whole code; a later row takes the place of an earlier one. */
export type ImageIndex = ReadonlyMap<string, PublishedImage>;

/** Screenshots that players have sent in. */
export const qebImageIndex = (rows: unknown, sites: PictureSites): ImageIndex =>
  new Map(
    recordsOf(rows).flatMap(({ serial, base85, image_url, image, name }) => {
      const code = textOf(serial, base85);
      const address = pictureOn("codeSite", textOf(image_url, image), sites);
      return code && address ? [[code, published("qeb", address, name)]] : [];
    }),
  );

/** Cards that a catalog has drawn itself. Rows are merged, so its picture may be that of another variant. */
export const vazaridedImageIndex = (rows: unknown, sites: PictureSites): ImageIndex =>
  new Map(
    recordsOf(rows).flatMap(({ serial, vazarided_card_url, image_serial_hash, name }) => {
      const address = pictureOn("rollSite", vazarided_card_url, sites);
      if (typeof serial !== "string" || !address || hashOf(serial) !== image_serial_hash) return [];
      return [[serial, published("Vazarided", address, name)]];
    }),
  );

const published = (source: PublishedImage["source"], image: string, name: unknown): PublishedImage => ({
  state: "ready",
  source,
  image,
  itemCard: { name: textOf(name) },
});

const hashOf = (serial: string): string => createHash("sha256").update(serial).digest("hex");
