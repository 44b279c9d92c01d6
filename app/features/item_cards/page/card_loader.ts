/**
 * Puts the best picture that there is of an item's card into an element: one that was published with the item, one
 * from a catalog, or else the card that the game builds.
 *
 * What it writes there is the page's own, and is translated: nothing around the host may be marked as data.
 */

import { messageOf } from "../../../shared/errors.ts";
import { LONGEST_SENT } from "../../../shared/item_serial.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { CardsRefused } from "../shared/cards_refused.ts";
import { failureOf, NO_GAME, tellRefusal } from "./card_refusal.ts";
import { createCatalogImages } from "./catalog_images.ts";
import { gameCard, loadCard, loadItemAlone, loadPicture } from "./game_card.ts";
import { createPublishedPictures, uploadedScreenshot } from "./published_pictures.ts";
import { addLayoutButton, nameOf, place, type ShownCard, tellCaption, whileFresh } from "./shown_card.ts";

const MOST_AT_ONCE = 8;

/** Told on the host, once the game has named the item. */
export interface CardName {
  serial: string;
  name: string;
  source: "Game card";
}

export interface CardHost extends HTMLElement {
  /** Ends with the loading, however that went. */
  cardRequest?: Promise<void>;
}

declare global {
  interface HTMLElementEventMap {
    "zorv-card-name": CustomEvent<CardName>;
  }
}

const inTurn = createJobQueue(MOST_AT_ONCE);

export const { image: catalogImage, clear: clearCatalog } = createCatalogImages((serials) =>
  zorv.itemCardImages(serials),
);

const loadPublished = createPublishedPictures({ load: loadPicture, now: () => performance.now() });

/** The item may be any record; its `serial` counts. What the host held before goes. */
export function showItemCard(host: CardHost, item: unknown): CardHost {
  const caption = document.createElement("span");
  caption.className = "item-card-caption";
  caption.textContent = "Loading item card…";
  host.replaceChildren(caption);
  host.classList.remove("native-game-card");
  host.classList.add("bl4-item-card");
  delete host.dataset.i18nSkip;
  delete host.dataset.refusedCard;

  const record = recordOf(item);
  const card: ShownCard = {
    host,
    serial: typeof record.serial === "string" ? record.serial : "",
    item: record,
    caption,
    isFresh: () => host.isConnected && caption.parentElement === host,
  };
  host.cardRequest = inTurn(() => load(card)).catch((error) => {
    if (card.isFresh()) tellFailure(card, error);
  });
  return host;
}

async function load(card: ShownCard): Promise<void> {
  const { serial, item } = card;
  // Whoever has just made the host puts it into the page first.
  await whileFresh(card, Promise.resolve());
  if (!serial.startsWith("@U") || serial.length > LONGEST_SENT) {
    throw new Error("Card unavailable for this code · original preserved");
  }
  const { caption } = card;
  const uploaded = await whileFresh(card, uploadedScreenshot(item, zorv.pictureSites));
  if (uploaded && (await showPublished(card, uploaded.address))) {
    // The name that its publisher has given it is the same in every language.
    caption.toggleAttribute("data-i18n-skip", uploaded.source !== "");
    caption.textContent = uploaded.source || "Community screenshot";
    return;
  }

  const { image, source, itemCard } = (await whileFresh(card, catalogImage(serial))) ?? {};
  if (image && (await showPublished(card, image, itemCard?.name))) {
    caption.textContent = source === "Vazarided" ? "Vazarided item card" : "QEB item card";
    return;
  }

  const name = await showGameCard(card);
  // Whatever a catalog lists keeps the name that it has there.
  if (!name || image || /qeb|vazarided/i.test(textOf(item.image_source))) return;
  const detail: CardName = { serial, name, source: "Game card" };
  card.host.dispatchEvent(new CustomEvent("zorv-card-name", { detail }));
}

/** False when there is no picture at its address any more, or nobody who would say so. */
async function showPublished(card: ShownCard, address: string, name = ""): Promise<boolean> {
  const loading = loadPublished(address, nameOf(card, name)).catch(() => undefined);
  const picture = await whileFresh(card, loading);
  if (!picture) return false;
  place(card, picture);
  return true;
}

/** Gives the name that the game has for the item. */
async function showGameCard(card: ShownCard): Promise<string> {
  const isListed = card.host.closest(".art") !== null;
  const shown = await whileFresh(card, gameCard(card.serial, "auto", NO_GAME, isListed ? "item" : true));
  const name = textOf(shown.widget.Name);
  const loadShown = isListed ? loadItemAlone : loadCard;
  const picture = await whileFresh(card, loadShown(shown, nameOf(card, name)));
  place(card, picture);
  tellCaption(card, shown);
  card.caption.title =
    "Uses the game’s card builder. Equipped firmware counts and comparison context are not included.";
  if (shown.image.layout === "expanded") addLayoutButton(card, shown, picture);
  return name;
}

function tellFailure({ host, caption, serial }: ShownCard, error: unknown): void {
  const { text, showsCode } = failureOf(messageOf(error));
  const isRefused = error instanceof CardsRefused;
  caption.textContent = isRefused ? "" : text;
  if (isRefused) tellRefusal(host, serial, text);
  if (!showsCode) return;
  const code = document.createElement("code");
  code.className = "item-card-serial-fallback";
  code.textContent = serial;
  caption.after(code);
}
