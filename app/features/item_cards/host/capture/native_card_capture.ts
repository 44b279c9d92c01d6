import { setTimeout as delay } from "node:timers/promises";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import type { NativeCardModel } from "../../shared/card_model.ts";
import type { CardCaptureResult, NativeCardWidget } from "../../shared/card_pictures.ts";
import { toNativeCardModel } from "../../shared/native_card_model.ts";
import { type CardDrawingOptions, captureModel, pngOf } from "./capture_model.ts";
import { CardFault, type CardWindow } from "./card_window.ts";
import { fromNativeWidget } from "./native_widget_card_model.ts";

/** For each of two windows. A hung one must not keep the cards behind it waiting for ever. */
const TRY_MS = 30_000;
const IDLE_MS = 60_000;
const MOST_WAITING = 512;

export type NativeCardCapture = ReturnType<typeof createNativeCardCapture>;

/** Takes pictures of cards, one after another, in a window that opens for the first and goes when no more come. */
export function createNativeCardCapture(
  openWindow: () => Promise<CardWindow>,
  { tryMs = TRY_MS, idleMs = IDLE_MS } = {},
) {
  const inTurn = createJobQueue(1);
  let window: CardWindow | undefined;
  let waiting = 0;
  let closed = false;
  let idle: NodeJS.Timeout | undefined;

  async function closeWindow(): Promise<void> {
    const closing = window;
    window = undefined;
    await closing?.close();
  }

  async function attempt<Result>(use: (window: CardWindow) => Promise<Result>): Promise<Result> {
    window ??= await openWindow();
    const patience = new AbortController();
    try {
      return await Promise.race([use(window), refuseAfter(tryMs, patience.signal)]);
    } catch (error) {
      // All else may be the window's fault.
      if (!(error instanceof CardFault)) await closeWindow();
      throw error;
    } finally {
      // It would keep the picture as long as it runs.
      patience.abort();
    }
  }

  async function inWindow<Result>(use: (window: CardWindow) => Promise<Result>): Promise<Result> {
    if (waiting >= MOST_WAITING) throw new Error("Too many cards are waiting to be drawn. Try again later.");
    waiting++;
    return inTurn(async () => {
      waiting--;
      if (closed) throw new Error("Native capture session is closed");
      clearTimeout(idle);
      try {
        return await attempt(use).catch((error) => {
          if (error instanceof CardFault) throw error;
          return attempt(use);
        });
      } finally {
        idle = setTimeout(() => inTurn(closeWindow), idleMs).unref();
      }
    });
  }

  const draw = (model: NativeCardModel, options: CardDrawingOptions): Promise<CardCaptureResult> =>
    inWindow((window) => captureModel(window, model, options));

  return {
    /** The card as the game has built it. */
    capture: async (widget: NativeCardWidget, options: CardDrawingOptions = {}) =>
      draw(fromNativeWidget(widget, { allowMissingArtwork: true }), options),

    /** The card of an item that may be known without the game alone. */
    captureNativeCard: async (card: object & { native_widget?: NativeCardWidget }) =>
      draw(
        card.native_widget
          ? fromNativeWidget(card.native_widget, { allowMissingArtwork: true })
          : toNativeCardModel(card),
        {},
      ),

    /** A picture in any form that browsers know, as a PNG file in Base64. */
    toPng: (file: Uint8Array): Promise<string> =>
      inWindow((window) => pngOf(window, [Buffer.from(file).toString("base64")])),

    /** Lets the running capture finish, and refuses all others. */
    close() {
      closed = true;
      return inTurn(closeWindow);
    },
  };
}

async function refuseAfter(ms: number, signal: AbortSignal): Promise<never> {
  await delay(ms, undefined, { ref: false, signal });
  throw new Error("The card took too long to draw. Try once more.");
}
