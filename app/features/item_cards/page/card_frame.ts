/** Draws the game's card of an item that has no code: the card's document does it, in a frame that can reach nothing. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { CARD_ADDRESS, type CardFrameMessage, type CardModelMessage } from "../shared/card_document.ts";
import type { NativeCardModel } from "../shared/card_model.ts";
import { toNativeCardModel } from "../shared/native_card_model.ts";
import { invDisplayName, rarityOf } from "./card_facts.ts";

const FRAMED_TYPES = new Set([
  "Assault Rifle",
  "Pistol",
  "Shotgun",
  "SMG",
  "Sniper",
  "Heavy Weapon",
  "Heavy Gun Ordnance",
  "Shield",
  "Ordnance",
  "Repkit",
  "Enhancement",
  "Classmod",
  "Class Mod",
]);

const HIGHEST = 20_000;
const PATIENCE_MS = 8000;
const UNVERIFIED =
  "Original game layout with offline calculations. Mixed-part perk selection, elemental values, and some combat values remain unverified.";

export const isFramed = (entry: unknown): boolean => FRAMED_TYPES.has(textOf(recordOf(entry).item_type));

/** Only these are listened to. */
const nativeCardFrames = new WeakMap<HTMLIFrameElement, NativeCardModel>();

export function frameOf(entry: unknown): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  frame.className = "native-game-card-frame";
  frame.title = invDisplayName(entry);
  frame.tabIndex = -1;
  frame.sandbox.add("allow-scripts");
  frame.setAttribute("scrolling", "no");
  frame.src = CARD_ADDRESS;
  nativeCardFrames.set(frame, toNativeCardModel(entry));
  // Once, however often it is asked for.
  window.addEventListener("message", handleCardFrameMessage);
  return frame;
}

/** `giveUp` is called when nothing comes. */
export function drawInFrame(host: HTMLElement, entry: unknown, giveUp: () => void): void {
  const frame = frameOf(entry);
  // A saved item is drawn once it is near, and given up if nothing comes.
  const isSaved = host.matches(".saved-item-card");
  frame.loading = isSaved ? "eager" : "lazy";

  const note = document.createElement("span");
  note.className = "item-card-caption";
  note.title = UNVERIFIED;
  const isPartial = recordOf(entry).name_status === "partial";
  note.textContent = `${isPartial ? "Partial name · details" : "Card details"} still being validated`;

  host.classList.add("bl4-item-card", "native-game-card");
  host.dataset.rarity = rarityOf(entry);
  host.replaceChildren(frame, note);
  const giveUpOn = () => {
    if (frame.isConnected && !frame.dataset.rendered) giveUp();
  };
  if (isSaved) setTimeout(giveUpOn, PATIENCE_MS);
}

function tell(frame: HTMLIFrameElement, model: NativeCardModel): void {
  const message: CardModelMessage = { type: "zorv-card-model", model };
  // A frame that can reach nothing has no origin by which to address it.
  frame.contentWindow?.postMessage(message, "*");
}

/** The document may have been made to say anything, so each value is looked at. */
function handleCardFrameMessage({ source, data }: MessageEvent): void {
  if (!source) return;
  const frames = document.querySelectorAll<HTMLIFrameElement>(".native-game-card-frame");
  const frame = [...frames].find(({ contentWindow }) => contentWindow === source);
  const model = frame && nativeCardFrames.get(frame);
  if (!model) return;
  const message = recordOf<Record<string, unknown>>(data);
  const type = message.type as CardFrameMessage["type"];
  if (type === "zorv-card-ready") tell(frame, model);
  if (type === "zorv-card-size") {
    const height = Number(message.height);
    if (height > 0 && height < HIGHEST) frame.style.height = `${Math.ceil(height)}px`;
  }
  if (type === "zorv-card-rendered") {
    frame.dataset.rendered = "true";
    frame.dataset.renderErrors = JSON.stringify(message.errors ?? []);
  }
  if (type === "zorv-card-error") {
    frame.dataset.renderErrors = JSON.stringify([textOf(message.message) || "Card failed to render"]);
  }
}
