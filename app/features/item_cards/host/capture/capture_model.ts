/*
 * Has the card document draw a model and turns what stands there into one Base64 picture with its
 * sizes. An item alone is a single WebP of its place; a whole card is a PNG, taken in tiles of the
 * window's height that the document itself joins. A `CardFault` means that the card is at fault,
 * so the document is loaded anew before the error goes on; other errors leave the window as it is
 * for the caller to deal with.
 */
import {
  CARD_WIDTH,
  type CardLayout,
  type CardRenderResult,
  ITEM_PLACE,
} from "../../shared/card_document.ts";
import type { NativeCardModel } from "../../shared/card_model.ts";
import type { CardCaptureResult } from "../../shared/card_pictures.ts";
import { pictureSize } from "../picture_size.ts";
import { CardFault, type CardWindow, WINDOW_HEIGHT } from "./card_window.ts";

/**
 * These go to `renderNativeCard` as JSON, so the names must match the ones it takes there. What is
 * undefined drops out, and its default applies.
 */
export interface CardDrawingOptions {
  layout?: CardLayout;
  /** The picture shows the item alone, as lists do. */
  isItemAlone?: boolean;
}

const MIN_HEIGHT = 8;
const MAX_HEIGHT = 12_000;

/** Draws a card in the window and takes its picture. */
export async function captureModel(
  window: CardWindow,
  model: NativeCardModel,
  options: CardDrawingOptions,
): Promise<CardCaptureResult> {
  try {
    const picture = await drawAndCapture(window, model, options);
    // The next card comes after it in any case.
    window.clear().catch(() => {});
    return picture;
  } catch (error) {
    // Nothing of it may reach the next card.
    if (error instanceof CardFault) await window.reload();
    // The caller hears of the fault only once the reload is done; if that fails too, its error
    // comes instead.
    throw error;
  }
}

async function drawAndCapture(
  window: CardWindow,
  model: NativeCardModel,
  options: CardDrawingOptions,
): Promise<CardCaptureResult> {
  const { layout, expandedSections, warnings, ...card } = await draw(window, model, options);
  const height = Math.ceil(card.height);
  // Written as a negation so that NaN, which fails both comparisons, is refused too. Both limits
  // themselves pass.
  if (!(height >= MIN_HEIGHT && height <= MAX_HEIGHT)) {
    throw new CardFault("Item card is too tall to capture safely.");
  }
  const facts = {
    ok: true,
    cssWidth: CARD_WIDTH,
    cssHeight: height,
    layout,
    expandedSections,
    warnings,
  } as const;
  // `renderNativeCard` has already brought the item to this place, so the card needs neither tiles
  // nor shifts.
  if (options.isItemAlone) {
    return { ...facts, ...withSize(await window.picture(ITEM_PLACE, "webp")) };
  }
  const tiles: string[] = [];
  // A card 5000 high gives tiles from 0, 2048 and 4096, of 2048, 2048 and 904. The card moves up
  // under a window that stays put; the first tile needs no shift, because drawing has reset it.
  for (let top = 0; top < height; top += WINDOW_HEIGHT) {
    if (top > 0) await window.run(moveUp(top));
    tiles.push(
      await window.picture(
        { x: 0, y: 0, width: CARD_WIDTH, height: Math.min(WINDOW_HEIGHT, height - top) },
        "png",
      ),
    );
  }
  if (tiles.length > 1) await window.run(moveUp(0));
  const [only = ""] = tiles;
  const base64 = tiles.length === 1 ? only : await pngOf(window, tiles);
  return { ...facts, ...withSize(base64) };
}

function withSize(base64: string) {
  // Read from the file itself, so this is in the picture's own pixels, which the window's pixel
  // ratio sets apart from `cssWidth` and `cssHeight`.
  const size = pictureSize(Buffer.from(base64, "base64"));
  if (!size) throw new Error("The browser has taken no picture.");
  return { base64, ...size };
}

async function draw(
  window: CardWindow,
  model: NativeCardModel,
  options: CardDrawingOptions,
): Promise<CardRenderResult> {
  // `templates` is left as a bare name: it is the document's own global and need not be sent with
  // each card.
  const given = `${JSON.stringify(model)}, templates, ${JSON.stringify(options)}`;
  const result = (await window.run(`renderNativeCard(${given})`)) as CardRenderResult;
  if (result.errors.length > 0) throw new CardFault(result.errors.join("; "));
  return result;
}

/** Settles when the card has been painted there. */
const moveUp = (top: number): string => `new Promise((painted) => {
  document.getElementById("card-host").style.transform = "translateY(-${top}px)";
  requestAnimationFrame(() => requestAnimationFrame(() => painted()));
})`;

/** One PNG file of pictures that stand below one another, all in Base64: browsers know all forms of them. */
export async function pngOf(window: CardWindow, pictures: readonly string[]): Promise<string> {
  // `Promise.all` keeps the order of the tiles however their decoding ends, and each is drawn
  // where the one before stopped. The width is the first one's, so all must be equally wide, and
  // there must be at least one. The split drops the data URL's head and leaves the bare Base64.
  const png = await window.run(`(async () => {
    const images = await Promise.all(${JSON.stringify(pictures)}.map(async (picture) => {
      const image = new Image();
      image.src = "data:image/png;base64," + picture;
      await image.decode();
      return image;
    }));
    const canvas = document.createElement("canvas");
    canvas.width = images[0].width;
    canvas.height = images.reduce((sum, { height }) => sum + height, 0);
    let top = 0;
    for (const image of images) {
      canvas.getContext("2d").drawImage(image, 0, top);
      top += image.height;
    }
    return canvas.toDataURL("image/png").split(",")[1];
  })()`);
  return String(png);
}
