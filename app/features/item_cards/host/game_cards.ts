import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import { nativePreviewOperations } from "../shared/card_pictures.ts";
import { CardsRefused } from "../shared/cards_refused.ts";
import type { NativePreviewSettings } from "./previews/start_native_previews.ts";
import { serveCards } from "./serve_cards.ts";

/** The cards that the game builds, and their pictures. What makes them comes with the first: the start does without. */
export function createGameCards(settings: Omit<NativePreviewSettings, "serve">) {
  const serve = serveCards(settings.folders);
  const previews = madeOnce(async () => {
    const { startNativePreviews } = await import("./previews/start_native_previews.ts");
    return startNativePreviews({ ...settings, serve });
  });

  return {
    /** Answers for the document that draws them. */
    serve,
    handlers: handlersOf(nativePreviewOperations, {
      async nativeItemPreview(_context, serial, wantImage, layout) {
        try {
          const { nativeItemPreview } = await previews();
          return { ok: true, ...(await nativeItemPreview(serial, wantImage ?? true, layout ?? "auto")) };
        } catch (error) {
          return { ok: false, message: messageOf(error), isRefusal: error instanceof CardsRefused };
        }
      },
      async beginNativePreview() {
        try {
          const { beginNativePreview } = await previews();
          return await beginNativePreview();
        } catch (error) {
          return { ok: false, message: messageOf(error) };
        }
      },
    }),
    resolvedNativePreview: async (serial: string) => (await previews()).resolvedNativePreview(serial),
    /** The card of an item that may be known without the game alone. */
    captureNativeCard: async (card: object) => (await previews()).captureNativeCard(card),
    toPng: async (file: Uint8Array) => (await previews()).toPng(file),
    close: async () => (await previews.begun())?.close(),
  };
}
