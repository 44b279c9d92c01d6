/** Lists show of a card the item alone. All of it comes when somebody looks at it. */

import { messageOf } from "../../../shared/errors.ts";
import { ITEM_PLACE } from "../shared/card_document.ts";
import { type GameCard, gameCard } from "./game_card.ts";
import { loadPicture, pngAddress } from "./load_picture.ts";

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
