import type { CardPicture } from "../shared/card_pictures.ts";

const LONGEST_LOADING_MS = 10_000;

export const pngAddress = ({ base64 }: CardPicture): string => `data:image/png;base64,${base64}`;

/** Gives the picture once it can be drawn at once. */
export async function loadPicture(address: string, name: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.className = "item-card-thumbnail";
  picture.alt = name;
  picture.referrerPolicy = "no-referrer";
  picture.src = address;
  let end: number | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    end = window.setTimeout(() => reject(new Error("Image timed out")), LONGEST_LOADING_MS);
  });
  try {
    const loaded = picture.decode().catch(() => Promise.reject(new Error("Image unavailable")));
    await Promise.race([loaded, tooLate]);
    return picture;
  } catch (error) {
    // Its loading would go on.
    picture.removeAttribute("src");
    throw error;
  } finally {
    clearTimeout(end);
  }
}
