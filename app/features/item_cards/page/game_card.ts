/** The card that the game builds of an item, and its picture: the whole of it, or in lists the item alone. */

import { messageOf } from "../../../shared/errors.ts";
import { type CardLayout, ITEM_PLACE } from "../shared/card_document.ts";
import type {
  CardCaptureResult,
  CardPicture,
  NativePreviewRecord,
  WantedImage,
} from "../shared/card_pictures.ts";
import { CardsRefused } from "../shared/cards_refused.ts";

export type GameCard = NativePreviewRecord & { image: CardCaptureResult };

/** The card that the game builds of an item. Where the host does not say why there is none, `otherwise` does. */
export async function gameCard(
  serial: string,
  layout: CardLayout,
  otherwise: string,
  wanted: WantedImage = true,
): Promise<GameCard> {
  const reply = await zorv.nativeItemPreview(serial, wanted, layout);
  if (!reply.ok) throw new (reply.isRefusal ? CardsRefused : Error)(reply.message || otherwise);
  const { image, ...card } = reply;
  if (!image) throw new Error(otherwise);
  return { ...card, image };
}

const LONGEST_LOADING_MS = 10_000;

const pngAddress = ({ base64 }: CardPicture): string => `data:image/png;base64,${base64}`;

export const loadCard = ({ image }: GameCard, name: string) => loadPicture(pngAddress(image), name);

/** The picture is only given once it is there, so that nothing moves when it is shown. */
export function loadPicture(address: string, name: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.className = "item-card-thumbnail";
  picture.alt = name;
  picture.referrerPolicy = "no-referrer";
  picture.decoding = "async";
  const loaded = new Promise<HTMLImageElement>((resolve, reject) => {
    const end = setTimeout(() => {
      // Its loading would go on.
      picture.removeAttribute("src");
      reject(new Error("Image timed out"));
    }, LONGEST_LOADING_MS);
    const endWith = (settle: () => void) => () => {
      clearTimeout(end);
      settle();
    };
    picture.onload = endWith(() => {
      // By which a list finds the part of it that shows the item itself.
      picture.style.setProperty("--hundredth", `${picture.naturalWidth / 100}px`);
      resolve(picture);
    });
    picture.onerror = endWith(() => reject(new Error("Image unavailable")));
  });
  // The listeners above stay with the picture. They would keep the address, too, which may hold the whole file.
  picture.src = address;
  return loaded;
}

interface WholeCard {
  serial: string;
  width: number;
  height: number;
}

const wholeCards = new WeakMap<Element, WholeCard>();

export async function loadItemAlone({ serial, image }: GameCard, name: string): Promise<HTMLImageElement> {
  const picture = await loadPicture(`data:image/webp;base64,${image.base64}`, name);
  // By which a list would find the item on a whole card.
  picture.style.removeProperty("--hundredth");
  wholeCards.set(picture, { serial, width: image.cssWidth, height: image.cssHeight });
  return picture;
}

/** Nothing for a picture that has the whole card. Until the rest of it comes, the item stands there at its place. */
export function wholeCardOf(picture: HTMLImageElement): HTMLImageElement | undefined {
  const { serial = "", width, height } = wholeCards.get(picture) ?? {};
  if (!serial) return undefined;
  const whole = new Image(width, height);
  whole.draggable = false;
  whole.alt = picture.alt;
  const { x, y, width: itemWidth, height: itemHeight } = ITEM_PLACE;
  const item = `<image href="${picture.src}" x="${x}" y="${y}" width="${itemWidth}" height="${itemHeight}"/>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${item}</svg>`;
  whole.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
  gameCard(serial, "auto", "Card capture failed.").then(
    ({ image }) => {
      whole.src = pngAddress(image);
    },
    (error) => {
      whole.removeAttribute("src");
      whole.alt = messageOf(error);
    },
  );
  return whole;
}
