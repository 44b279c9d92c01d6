/** Pictures of items' cards, to keep and to send. */

import { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { writeChosenFile } from "../../../host/files/write_chosen_file.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  type CardPicture,
  cardPictureOperations,
  type ItemWithSerial,
  type NativePreviewRecord,
} from "../shared/card_pictures.ts";
import type { PictureSites } from "../shared/picture_sites.ts";
import type { CatalogCardImages } from "./catalog_card_images.ts";
import { pngSize } from "./picture_size.ts";
import { fetchPicture } from "./published_picture.ts";

interface CardPictureSources {
  sites: PictureSites;
  lookup: CatalogCardImages["lookup"];
  /** The PNG file, in Base64, of a picture in any form that browsers know. */
  toPng(file: Uint8Array): Promise<string>;
  resolvedNativePreview(serial: string): Promise<NativePreviewRecord>;
}

/** The picture that a catalog has of this very item, or else the card that the game builds. */
async function captureResolvedItemCard(
  card: ItemWithSerial,
  sources: CardPictureSources,
): Promise<CardPicture> {
  const { serial } = recordOf(card);
  if (!serial) throw new Error("An exact item serial is required");
  const published = await publishedPicture(serial, sources).catch(() => undefined);
  if (published) return published;
  const { image } = await sources.resolvedNativePreview(serial);
  if (!image?.base64) throw new Error("Card capture failed.");
  return image;
}

async function publishedPicture(
  serial: string,
  { lookup, sites, toPng }: CardPictureSources,
): Promise<CardPicture | undefined> {
  const [found] = await lookup([serial]);
  if (!found?.image) return undefined;
  const base64 = await toPng(await fetchPicture(found.image, sites));
  return { ok: true, base64, ...pngSize(Buffer.from(base64, "base64")) };
}

export const cardPictureHandlers = (sources: CardPictureSources, choose = choosePath) =>
  handlersOf(cardPictureOperations, {
    captureNativeCard: (_context, card) => captureResolvedItemCard(card, sources).catch(failure),

    async saveNativeCardScreenshot(_context, card) {
      try {
        const { base64 } = await captureResolvedItemCard(card, sources);
        const path = await choose({
          ask: "save",
          title: "Save item card screenshot",
          name: "ZORV-item-card.png",
          types: [{ name: "PNG image", extensions: ["png"] }],
        });
        if (!path) return { ok: false, cancelled: true };
        await writeChosenFile(path, () => ({ contents: Buffer.from(base64, "base64") }));
        return { ok: true, path };
      } catch (error) {
        return failure(error);
      }
    },
  });

const failure = (error: unknown) => ({ ok: false as const, message: messageOf(error) });
