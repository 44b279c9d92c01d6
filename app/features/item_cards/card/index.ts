/** The card's own document: it draws the model that its parent window sends, or that a host hands to it by script. */

import { messageOf } from "../../../shared/errors.ts";
import type { CardFrameMessage, CardModelMessage } from "../shared/card_document.ts";
import type { NativeCardModel } from "../shared/card_model.ts";
import { standIn, startScripts } from "./game_scripts.ts";
import { type CardTemplates, renderNativeCard } from "./render_card.ts";

declare global {
  /** The document has them from the host. */
  var templates: CardTemplates;
}

// Its frame has no origin that could be named.
const tell = (message: CardFrameMessage): void => parent.postMessage(message, "*");

function tellSize(): void {
  const card = document.querySelector(".item_card");
  if (card) tell({ type: "zorv-card-size", height: Math.ceil(card.getBoundingClientRect().bottom) });
}

let waiting: NativeCardModel | undefined;
let isDrawing = false;

/** What has arrived meanwhile follows, but only the newest of it. */
async function drawWaiting(): Promise<void> {
  isDrawing = true;
  while (waiting) {
    const model = waiting;
    waiting = undefined;
    try {
      const result = await renderNativeCard(model, templates);
      tellSize();
      tell({ type: "zorv-card-rendered", ...result });
    } catch (error) {
      tell({ type: "zorv-card-error", message: messageOf(error) });
    }
  }
  isDrawing = false;
}

// The card is 54.6 units wide, whatever the window, and whatever its styles say.
document.documentElement.style.fontSize = "calc(100vw / 54.6)";
standIn();
Object.assign(globalThis, { renderNativeCard });
addEventListener("resize", tellSize);
// The game's own scripts come after this one.
addEventListener("DOMContentLoaded", () => {
  addEventListener("message", ({ source, data }: MessageEvent<CardModelMessage | null>) => {
    if (source !== parent || data?.type !== "zorv-card-model") return;
    waiting = data.model ?? waiting;
    if (!isDrawing) void drawWaiting();
  });
  tell({ type: "zorv-card-ready" });
  // Last: where they fail, the first card says so.
  startScripts();
});
