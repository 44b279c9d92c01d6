import { UNKNOWN_COMMAND } from "../../../../shared/bridge.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type { CardLayout } from "../../shared/card_document.ts";
import type { NativeCardStatus, NativePreviewRecord, WantedImage } from "../../shared/card_pictures.ts";
import { CardsRefused } from "../../shared/cards_refused.ts";
import type { NativeCardCapture } from "../capture/native_card_capture.ts";
import { type NativePreviewClient, SessionChanged } from "./native_preview_client.ts";

/** Many cards that are shown at once ask but once whether the game is there. */
const CHECK_HOLDS_MS = 5000;

/** The game builds no new cards while others play along, and none once it has ended; old ones may be shown. */
const NO_NEW_CARDS = /New game cards require a solo session|Game bridge unavailable/;

const NONE_AT_ALL = "Game cards are not supported by this game build";

const OLD_MOD = "Update the game mod and restart BL4 to see the game's own item cards.";

/** The player reads it. */
function refusal(reason: unknown): CardsRefused {
  const message = messageOf(reason);
  return new CardsRefused(UNKNOWN_COMMAND.test(message) ? OLD_MOD : message);
}

/** The cards to show: those of the running game, or else of an earlier one. */
export function createNativePreviews(client: NativePreviewClient, capture: NativeCardCapture["capture"]) {
  let check: Promise<NativeCardStatus> | undefined;

  function checkGame(): Promise<NativeCardStatus> {
    const started = client.connect();
    check = started;
    const forgetLater = () => {
      const forget = () => {
        if (check === started) check = undefined;
      };
      setTimeout(forget, CHECK_HOLDS_MS).unref();
    };
    started.then(forgetLater, forgetLater);
    return started;
  }

  /** A newer look at the game ends the one before: whoever still waits for that gets the newer one's answer. */
  async function newestOf(asked: Promise<NativeCardStatus>): Promise<NativeCardStatus> {
    try {
      return await asked;
    } catch (reason) {
      if (!check || check === asked) throw reason;
      return newestOf(check);
    }
  }

  /** Fails with the reason why there is no newer card. */
  async function olderCard(
    serial: string,
    wantImage: WantedImage,
    reason: unknown,
  ): Promise<NativePreviewRecord> {
    const older = await client.snapshot(serial, wantImage);
    if (!older) throw reason;
    if (wantImage) return older;
    const { image: _, ...data } = older;
    return data;
  }

  async function resolvedNativePreview(
    serial: string,
    wantImage: WantedImage = true,
  ): Promise<NativePreviewRecord> {
    try {
      await newestOf(check ?? checkGame());
    } catch (reason) {
      return olderCard(serial, wantImage, refusal(reason));
    }
    try {
      return await client.get(serial, { image: wantImage });
    } catch (reason) {
      if (reason instanceof SessionChanged) return resolvedNativePreview(serial, wantImage);
      const message = messageOf(reason);
      if (NO_NEW_CARDS.test(message)) return olderCard(serial, wantImage, refusal(reason));
      throw message.includes(NONE_AT_ALL) ? refusal(reason) : reason;
    }
  }

  return {
    resolvedNativePreview,

    /** The stored picture keeps its layout; a compact one is drawn for each who asks. */
    async nativeItemPreview(
      serial: string,
      wantImage: WantedImage,
      layout: CardLayout,
    ): Promise<NativePreviewRecord> {
      if (layout !== "auto" && layout !== "compact") throw new Error("Unsupported card layout");
      const record = await resolvedNativePreview(serial, wantImage);
      if (layout === "auto" || record.image?.layout !== "expanded") return record;
      return { ...record, image: await capture(record.widget, { layout }) };
    },

    beginNativePreview: () => newestOf(checkGame()),
  };
}
