import { join } from "node:path";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import {
  type CardCaptureResult,
  NATIVE_CARD_SCHEMA,
  type NativePreviewRecord,
} from "../../shared/card_pictures.ts";
import { readCached, writeCached } from "./cache_files.ts";
import { keyOf, savedWidget } from "./saved_widgets.ts";

export type DrawnCard = NativePreviewRecord & { image: CardCaptureResult };

const CACHE_ENTRY = "Native card cache entry";

/** It holds a key, and nothing else. */
const MAX_POINTER_BYTES = 256;

/** Pictures of cards: a file for each item, run of the game and way of drawing, and one that names the latest of an item. */
export function createDrawnCards(folder: string, renderRevision: string) {
  const pathOf = (key: string) => join(folder, `${key}.json`);
  const pointerOf = (serial: string) =>
    join(folder, "snapshots", `${keyOf(NATIVE_CARD_SCHEMA, renderRevision, serial)}.json`);
  const cardKey = (session: string, serial: string) =>
    keyOf(NATIVE_CARD_SCHEMA, session, renderRevision, serial);

  async function readKey(key: string): Promise<DrawnCard | undefined> {
    const stored = recordOf(await readCached(pathOf(key)));
    const saved = savedWidget(stored);
    const { ok, base64 } = recordOf(stored.image);
    const isDrawn = ok === true && typeof base64 === "string" && stored.renderRevision === renderRevision;
    if (!saved || !isDrawn || cardKey(saved.session, saved.serial) !== key) return undefined;
    return { ...saved, renderRevision, image: stored.image as CardCaptureResult };
  }

  return {
    read: (session: string, serial: string) => readKey(cardKey(session, serial)),
    async write(card: DrawnCard): Promise<void> {
      const key = cardKey(card.session, card.serial);
      await writeCached(pathOf(key), card, CACHE_ENTRY);
      await writeCached(pointerOf(card.serial), { key }, CACHE_ENTRY);
    },
    /** From whichever run of the game it was drawn for last. */
    async readLatest(serial: string): Promise<DrawnCard | undefined> {
      const { key } = recordOf(await readCached(pointerOf(serial), MAX_POINTER_BYTES));
      const card = /^[\da-f]{64}$/.test(textOf(key)) ? await readKey(textOf(key)) : undefined;
      return card?.serial === serial ? card : undefined;
    },
  };
}
