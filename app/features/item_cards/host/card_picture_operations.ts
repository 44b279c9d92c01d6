/** Pictures of items' cards, to keep and to send. */

import { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { writeChosenFile } from "../../../host/files/write_chosen_file.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { askService } from "../../../host/services/ask_service.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  type CardPicture,
  cardPictureOperations,
  type ItemWithSerial,
  type NativePreviewRecord,
} from "../shared/card_pictures.ts";
import { type PictureSites, pictureSource } from "../shared/picture_sites.ts";
import type { CatalogCardImages } from "./catalog_card_images.ts";
import { pictureSize, pngSize } from "./picture_size.ts";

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

const PICTURE_LIMITS = {
  withinMs: 10_000,
  largest: 16 * 1024 * 1024,
  tooLarge: "This picture is too large.",
};

/** A display of 8K. A few kilobytes may hold a picture that fills the memory once it is drawn. */
const MOST_PIXELS = 7680 * 4320;

/** The file of a picture that a catalog has published. Whatever arrives is data from elsewhere, of any kind. */
async function fetchPicture(address: string, sites: PictureSites): Promise<Buffer> {
  const { reply, body } = await askService(pictureSource(address, sites), PICTURE_LIMITS);
  const size = reply.ok && pictureSize(body);
  if (!size) throw new Error("There is no picture at this address.");
  if (size.width * size.height > MOST_PIXELS) throw new Error(PICTURE_LIMITS.tooLarge);
  return body;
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
