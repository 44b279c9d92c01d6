import type { CardPicture } from "../shared/card_pictures.ts";
import type { GameCard } from "./game_card.ts";

const LONGEST_LOADING_MS = 10_000;

export const pngAddress = ({ base64 }: CardPicture): string => `data:image/png;base64,${base64}`;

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
